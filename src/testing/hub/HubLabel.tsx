import { useLiveValue } from '../../core/liveValue'
import { CableLabel } from '../CableLabel'
import type { TestHub } from './testHub'

export const HubLabel = ({ hub }: { hub: TestHub }) => (
  <CableLabel
    screen="Home_AutoTest"
    label={useLiveValue(hub.nextLabel)}
    onChoose={label => void hub.chooseLabel(label)}
  />
)
