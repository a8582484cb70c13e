import { useEffect } from 'react'
import { useWork, type Work } from '../ui/frames/useWork'
import { PopupModalComponent } from '../ui/PopupModalComponent'

interface LockDialogProps {
  /** Asked only before something is unlocked. */
  question?: string
  work: Work
  canCancel?: boolean
  onClose: () => void
  onResume: () => void
}

/** Locks and unlocks projects or jobs. */
export function LockDialog({ question, work, canCancel, onClose, onResume }: LockDialogProps) {
  const { notice, carryOut } = useWork(onClose, { canCancel })
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, without a question
  useEffect(() => {
    if (!question) void carryOut(work)
  }, [])
  if (notice || !question) return notice
  return (
    <PopupModalComponent
      labelName={question}
      onpressOK={() => void carryOut(work)}
      onpressCancel={onResume}
    />
  )
}
