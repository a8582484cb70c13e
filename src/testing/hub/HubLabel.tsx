import { useLiveValue } from '../../core/liveValue'
import { NextLabelComponent } from '../../jobs/labels/NextLabelComponent'
import { RecognizetextModalComponent } from '../../jobs/labels/RecognizetextModalComponent'
import { useNavigation, useRoute } from '../../ui/navigation'
import type { TestHub } from './testHub'

/** The label of the next test, which can also be read from the cable. */
export function HubLabel({ hub }: { hub: TestHub }) {
  const navigation = useNavigation<'Home_AutoTest'>()
  const lines = useRoute<'Home_AutoTest'>().params?.scannedLabels
  const forget = () => navigation.setParams({ scannedLabels: undefined })
  const openCamera = () => {
    forget()
    navigation.navigate('CameraCaptureScreen', { returnScreen: 'Home_AutoTest' })
  }
  const choose = (label: string) => void hub.chooseLabel(label)
  return (
    <>
      <NextLabelComponent
        nextLabel={useLiveValue(hub.nextLabel)}
        setNextLabel={choose}
        openCamera={openCamera}
      />
      {lines && (
        <RecognizetextModalComponent
          data={lines}
          backBtn={openCamera}
          cancelBtn={forget}
          okayBtn={label => {
            forget()
            choose(label)
          }}
        />
      )}
    </>
  )
}
