/*
 * Shows the verdict on one end face with its picture, and lets the user change the limit, see
 * details and save. A LiveResult holds the record and the stage it is in; the view subscribes to
 * its state and passes taps on to its methods. Saving takes two steps: askForEnd() looks up which
 * ends are occupied, the dialog opens once that list is in the state, and its answer goes to
 * save(). What is merely shown or hidden stays in the component.
 */
import { useEffect, useState } from 'react'
import { useLiveValue } from '../core/liveValue'
import { strings } from '../i18n/strings'
import { CustomBottomSheet } from '../ui/CustomBottomSheet'
import { ChoiceList } from '../ui/frames/ChoiceList'
import { IMAGE_CONSTANT } from '../ui/images'
import { Remark } from '../ui/Remark'
import { Spinner } from '../ui/Spinner'
import { T } from '../ui/theme'
import { EndFaceVerdict } from './endFaces/EndFaceVerdict'
import { InspectionDetailsDialog } from './endFaces/InspectionDetailsDialog'
import { InspectionImage } from './endFaces/InspectionImage'
import styles from './InspectionLiveResult.module.css'
import { LIMITS, PROFILE_LABELS, type Profile } from './limitChoices'
import { LiveResult, limitOf } from './liveResult'
import { SaveInspectionDialog } from './SaveInspectionDialog'
import type { LiveResultProps } from './session'
import { InspectionNavBar } from './widgets/InspectionNavBar'
import { DropdownArrow } from './widgets/icons'
import { JobHeader } from './widgets/JobHeader'
import { PillButton } from './widgets/PillButton'

/** By which limit the end face is judged. Another can be chosen until it is saved. */
function LimitRow({ result }: { result: LiveResult }) {
  // The stage decides what the row offers: a button while the record is open, a disabled one with
  // a spinner while it is judged or saved, and plain text once it is saved.
  const { run, record } = useLiveValue(result.state)
  const [isChoosing, setChoosing] = useState(false)
  const limit = limitOf(record)
  // A record may have no limit that can be named, and then a dash is shown.
  const name = limit === null ? '—' : PROFILE_LABELS[limit]
  const title = strings.SummaryAutoTestScreen.INSPECTION_LIMIT
  const isBusy = run === 'judging' || run === 'saving'
  return (
    <div className={styles.limit} style={T.body}>
      <b>{title}</b>
      {run === 'saved' ? (
        <span data-testid="InspectionLimit">{name}</span>
      ) : (
        <button
          type="button"
          disabled={isBusy}
          onClick={() => setChoosing(true)}
          data-testid="InspectionLimit"
        >
          {name}
          <DropdownArrow />
        </button>
      )}
      {isBusy && <Spinner />}
      <CustomBottomSheet
        visible={isChoosing}
        onClose={() => setChoosing(false)}
        headerTitle={title}
        testID="LimitSheet"
      >
        <ChoiceList<Profile>
          rows={LIMITS}
          row={{
            text: profile => PROFILE_LABELS[profile],
            // Compared with the limit of the record and not with the last tap, so the mark moves
            // only when the record has been judged by the new limit.
            isCurrent: profile => profile === limit,
            testID: 'LimitChoice',
          }}
          onChoose={profile => {
            // The sheet closes at once and does not wait for the new verdict; the spinner in the
            // row shows that it is pending.
            setChoosing(false)
            result.chooseLimit(profile)
          }}
        />
      </CustomBottomSheet>
    </div>
  )
}

/** What was found on an end face, and the way to its label. */
export function InspectionLiveResult(props: LiveResultProps) {
  const { project, job, label, onRetake, onHome } = props
  // Built from the first props and then kept, so later props do not change the record.
  // InspectionCapture mounts this view only while there is a result, which gives each result its
  // own object.
  const [result] = useState(() => new LiveResult(props))
  // An effect may only return a cleanup function, so void drops what the call returns.
  useEffect(() => void result.carryOverLimit(), [result])
  // These values are those of the last render. The handlers for leaving read the state directly
  // instead, so they also notice a save that has begun since.
  const { run, record, advisory, occupied } = useLiveValue(result.state)
  const [showOverlays, setShowOverlays] = useState(true)
  const [hasDetails, setDetails] = useState(false)
  const texts = strings.SummaryAutoTestScreen
  // A record without a verdict is treated as INFO, which also hides the limit row.
  const { overall = 'INFO', infoReason } = record.verdict ?? {}
  // The reason for a missing verdict comes before the advisory. With || an empty reason is passed
  // over too, where ?? would keep it and show nothing.
  const remark = infoReason || advisory
  const toggleOverlays = () => setShowOverlays(!showOverlays)
  /** A record that cannot be saved must still be there. */
  const unlessSaving = (leave: () => void) => () => result.state.read().run !== 'saving' && leave()
  return (
    <div className={styles.result} data-testid="InspectionLiveResult">
      <section className={styles.head}>
        <JobHeader project={project} job={job} label={label} />
        <EndFaceVerdict record={record} status={overall} word={overall} hasContactZone />
        {overall !== 'INFO' && <LimitRow result={result} />}
      </section>
      <section className={styles.picture}>
        <InspectionImage
          record={record}
          showOverlays={showOverlays}
          onPress={toggleOverlays}
          fillContainer
        />
      </section>
      <section className={styles.foot}>
        {remark && (
          <p role="status" style={T.advisory} data-testid="InspectionAdvisory">
            {remark}
          </p>
        )}
        {run === 'saved' && (
          <Remark icon={IMAGE_CONSTANT.Pass_Circle} testID="InspectionSaved">
            {texts.INSPECTION_SAVED}
          </Remark>
        )}
        <div className={styles.buttons}>
          <PillButton
            label={texts.INSPECTION_DETAILS}
            onPress={() => setDetails(true)}
            disabled={!record.details}
            testID="InspectionDetails"
          />
          <PillButton
            label={texts.INSPECTION_OVERLAY}
            onPress={toggleOverlays}
            inactive={!showOverlays}
            testID="InspectionOverlay"
          />
        </div>
      </section>
      <InspectionNavBar
        onBack={unlessSaving(onRetake)}
        onHome={unlessSaving(onHome)}
        onSave={() => void result.askForEnd()}
        saveEnabled={run === 'open'}
      />
      {occupied && (
        <SaveInspectionDialog
          label={label}
          occupied={occupied}
          onCancel={() => result.cancelSave()}
          onSave={end => result.save(end)}
        />
      )}
      <InspectionDetailsDialog
        details={record.details}
        overall={overall}
        visible={hasDetails}
        onClose={() => setDetails(false)}
      />
    </div>
  )
}
