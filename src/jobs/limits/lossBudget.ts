// The loss budget of a job: one allowed loss, whatever the link is made of.
import { ProfileLimit_Type } from '../../core/constants'
import type { CabelModel } from '../../core/records'
import { editLimit, giveLimit, isLossBudget, type LimitEdit, type LimitedJob } from './limitEdit'

/** dB that a link may lose until the user says otherwise. */
const USUAL_BUDGET = 3

const giveLossBudget = (job: LimitedJob): LimitedJob =>
  giveLimit(
    job,
    {
      Name: ProfileLimit_Type.LossBudget,
      Standard: '',
      ShortLoss: USUAL_BUDGET,
      LongLoss: USUAL_BUDGET,
      EndAdapterLoss: 0,
      AdapterLoss: 0,
      SpliceLoss: 0,
    },
    { Type: ProfileLimit_Type.LossBudget, NoOfEndConnector: 0, NoOfAdaptor: 0, NoOfSplice: 0 },
  )

/** A copper job has no such limit. A cable of a grade that no standard knows can enter a job with it. */
export const openLossBudget = (job: LimitedJob, Cable?: CabelModel): LimitEdit =>
  editLimit(!job.ProfileLimit || isLossBudget(job) ? job : giveLossBudget(job), {
    place: 'Loss Budget',
    saved: 'update current profile in all Loss Budget value and go bck profile detaails screen.',
    besides: Cable && { Cable },
  })
