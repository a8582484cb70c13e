import { Section } from '../../ui/Section'
import { StepRow } from './StepRow'
import type { Station } from './station'
import { fiberSteps } from './steps'

/** What a fiber device goes through. */
export const FiberView = ({ station }: { station: Station }) => (
  <Section>
    {fiberSteps.map(step => (
      <StepRow key={step.name} station={station} step={step} />
    ))}
  </Section>
)
