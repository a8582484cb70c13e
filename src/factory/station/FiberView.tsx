import { Section } from '../../ui/Section'
import { StepRows } from './StepRow'
import type { Station } from './station'
import { fiberSteps } from './steps'

/** What a fiber device goes through. */
export const FiberView = ({ station }: { station: Station }) => (
  <Section>
    <StepRows station={station} steps={fiberSteps} />
  </Section>
)
