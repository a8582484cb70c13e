import {
  createContext,
  type ReactNode,
  use,
  useCallback,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react'
import { strings } from '../i18n/strings'
import type { Strings } from '../i18n/tables'
import { ActionButton } from './ActionButton'
import { classNames } from './classNames'
import styles from './GuidedTour.module.css'
import { Modal } from './Modal'

/** What the tour of the home screen explains, in its order. */
const steps = [
  'TESTERCONNECT',
  'TESTBOTTOMTAB',
  'PROJECTZONE',
  'JOBZONE',
  'PROJECTINFO',
  'JONINFO',
  'TESTDATA',
  'LOGINTOPHEADER',
] as const satisfies readonly (keyof Strings['TourGuideText'])[]

interface Zone {
  text: string
  element: HTMLElement
}

interface Tour {
  isReady(): boolean
  start(): void
  register(number: number, zone: Zone): () => void
}

const TourContext = createContext<Tour>({
  isReady: () => false,
  start() {},
  register: () => () => {},
})

/** Leads through those zones that the screen has, one after the other. */
export function GuidedTourProvider({ children }: { children: ReactNode }) {
  const zones = useRef(new Map<number, Zone>())
  const [step, setStep] = useState<number | null>(null)
  const tour = useMemo<Tour>(
    () => ({
      isReady: () => zones.current.size > 0,
      start: () => setStep(Math.min(...zones.current.keys())),
      register(number, zone) {
        zones.current.set(number, zone)
        return () => {
          if (zones.current.get(number) === zone) zones.current.delete(number)
        }
      },
    }),
    [],
  )
  const zone = step === null ? undefined : zones.current.get(step)
  const numbers = [...zones.current.keys()].sort((one, other) => one - other)
  const next = numbers.find(number => step !== null && number > step)
  return (
    <TourContext value={tour}>
      {children}
      {zone && (
        <TourStep
          zone={zone}
          place={`${numbers.indexOf(step!) + 1}/${numbers.length}`}
          isLast={next === undefined}
          onNext={() => setStep(next ?? null)}
          onEnd={() => setStep(null)}
        />
      )}
    </TourContext>
  )
}

export const useGuidedTour = (): Tour => use(TourContext)

interface TourStepProps {
  zone: Zone
  place: string
  isLast: boolean
  onNext: () => void
  onEnd: () => void
}

function TourStep({ zone, place, isLast, onNext, onEnd }: TourStepProps) {
  const layer = useRef<HTMLDivElement>(null)
  const [box, setBox] = useState<{ left: number; top: number; width: number; height: number }>()

  useLayoutEffect(() => {
    const place = () => {
      zone.element.scrollIntoView({ block: 'center' })
      const frame = layer.current!.getBoundingClientRect()
      const { left, top, width, height } = zone.element.getBoundingClientRect()
      setBox({ left: left - frame.left, top: top - frame.top, width, height })
    }
    place()
    // The phone may be turned, and what the zone shows may arrive late.
    const observer = new ResizeObserver(place)
    observer.observe(layer.current!)
    observer.observe(zone.element)
    return () => observer.disconnect()
  }, [zone])

  const isInUpperHalf = box && box.top + box.height / 2 < (layer.current?.clientHeight ?? 0) / 2
  return (
    <Modal animation="none" isDimmed={false} label={zone.text} onRequestClose={onEnd}>
      <div ref={layer} className={styles.layer} data-testid="GuidedTour">
        {box && <div className={styles.hole} style={box} />}
        <div className={classNames(styles.card, isInUpperHalf && styles.below)}>
          <span className={styles.place}>{place}</span>
          {/* Each step has the same card, so that its button can be pressed again at once. */}
          <p role="status">{zone.text}</p>
          <div className={styles.buttons}>
            {!isLast && (
              <ActionButton
                tag="negative"
                label={strings.ModalComponent.CANCEL}
                onPress={onEnd}
                testID="TourEnd"
              />
            )}
            <ActionButton label={strings.ModalComponent.OK} onPress={onNext} testID="TourNext" />
          </div>
        </div>
      </div>
    </Modal>
  )
}

interface TourZoneProps {
  step: (typeof steps)[number]
  children: ReactNode
  className?: string
}

/** A part of the screen that the tour explains. */
export function TourZone({ step, children, className }: TourZoneProps) {
  const tour = useGuidedTour()
  const text = strings.TourGuideText[step]
  const register = useCallback(
    (element: HTMLDivElement | null) =>
      element ? tour.register(steps.indexOf(step), { text, element }) : undefined,
    [tour, step, text],
  )
  return (
    <div ref={register} className={className}>
      {children}
    </div>
  )
}
