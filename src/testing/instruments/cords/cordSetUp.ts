import { FiberDeviceType } from '../../../core/constants'
import { CurrentDeviceInfo, setCurrentTRCProfile, setTRCInfo, TRCInfo } from '../../../core/current'
import { CurrentProfile, setCurrentProfile } from '../../../core/currentProfile'
import { isMultimodeJob } from '../../../core/kinds'
import { readNumber } from '../../../core/numbers'
import type { TRCModel } from '../../../core/records'
import { strings } from '../../../i18n/strings'
import {
  Limit_TRC,
  MMTRCLimit,
  SMTRCLimit,
  setDefaultTRCProfile,
} from '../../../measurement/jobLimits'
import { findTypingFault } from '../../../repositories/labelNames'
import { TRCRepo } from '../../../repositories/trcRepo'
import { Draft, type Fault } from '../../../ui/frames/draft'
import { isLabelUsed } from '../../usedLabels'

export interface CordValues {
  /** Allowed dB at the short and at the long wavelength, as typed. */
  short: string
  long: string
  label: string
}

const rowTypes: Partial<Record<FiberDeviceType, string>> = {
  [FiberDeviceType.MM]: 'MM',
  [FiberDeviceType.AT]: 'MM',
  [FiberDeviceType.SM]: 'SM',
  [FiberDeviceType.MPO]: 'SM',
}

/** What a cord may lose at the wavelengths of the connected tester. */
async function findShippedLimit(): Promise<TRCModel | undefined> {
  const { FiberDeviceType: tester } = CurrentDeviceInfo
  const type = tester === undefined ? undefined : rowTypes[tester]
  return (await TRCRepo.getAll()).find(({ Type }) => Type === type)
}

function check({ short, long, label }: CordValues): Fault<CordValues>[] {
  const texts = strings.TRCConfig
  const missing = (['short', 'long'] as const)
    .filter(field => readNumber({ short, long }[field]) === undefined)
    .map(field => ({ field, title: texts.TRCLIMITHEADER, text: texts.TRCLIMITEMPTY }))
  const name = label.trim()
  const fault = name === '' ? texts.TRCLABELEMPTY : findTypingFault(name)
  return fault
    ? [...missing, { field: 'label', title: texts.TRCLABELPOPUPHEADER, text: fault }]
    : missing
}

/** Cords are judged by what the screen shows, not by the wider limit of the job. */
async function takeLimits({ short, long }: CordValues): Promise<void> {
  const [ShortWL, LongWL] = [Number(short), Number(long)]
  const { Limit: Name = Limit_TRC, Type } = (await findShippedLimit()) ?? {}
  setTRCInfo({ ...TRCInfo, Limit: Name, Type, ShortWL, LongWL })
  setCurrentTRCProfile({ ...CurrentProfile, Limit: { Name } })
  const kind = isMultimodeJob(CurrentProfile) ? MMTRCLimit : SMTRCLimit
  setDefaultTRCProfile({
    ...CurrentProfile,
    ISTRCON: true,
    Limit: { ...kind, ShortLimit: ShortWL, LongLimit: LongWL },
  })
}

const isDecimal = (text: string): boolean => /^\d*\.?\d*$/.test(text)

/** By what and under which label the next test reference cord is tested. */
export class CordSetUp {
  /** Another result has the label that was saved last. */
  isLabelUsed = false

  readonly draft = new Draft<CordValues>(
    { short: '', long: '', label: 'TRC_REF_CORD-01' },
    check,
    async values => {
      await takeLimits(values)
      this.isLabelUsed = await isLabelUsed(this.label, CurrentProfile)
    },
    // Signs and letters are not even shown.
    ({ short, long, ...rest }) => ({
      values: {
        ...rest,
        ...(short !== undefined && isDecimal(short) && { short }),
        ...(long !== undefined && isDecimal(long) && { long }),
      },
    }),
  )

  get label(): string {
    return this.draft.state.read().values.label.trim()
  }

  /** Begins with the limits for the connected tester, also after a test with others. */
  async fillIn(): Promise<void> {
    const row = await findShippedLimit()
    if (!row) return
    this.draft.change({ short: String(row.ShortWL || ''), long: String(row.LongWL || '') })
  }

  /** The test about to start is one of a cord. */
  begin(): void {
    setCurrentProfile({ ...CurrentProfile, ISTRCON: true })
  }
}
