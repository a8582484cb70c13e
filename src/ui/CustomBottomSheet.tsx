import { type ReactNode, useEffect, useState } from 'react'
import { Sheet } from './Sheet'

interface BottomSheetProps {
  visible: boolean
  /** Called once the sheet is gone, whatever closed it. */
  onClose?: () => void
  headerTitle?: string
  /** Stands in place of the title and the close button. */
  headerComponent?: ReactNode
  children?: ReactNode
  enableSwipeToClose?: boolean
  testID?: string
}

/** A sheet that closes itself when the user has seen enough of it. */
export function CustomBottomSheet({
  visible,
  onClose,
  headerTitle = 'Sort By',
  headerComponent,
  enableSwipeToClose,
  ...sheet
}: BottomSheetProps) {
  const [isOpen, setOpen] = useState(visible)
  useEffect(() => setOpen(visible), [visible])
  const close = () => setOpen(false)
  return (
    <Sheet
      {...sheet}
      isOpen={isOpen}
      onGone={onClose}
      title={headerTitle}
      header={headerComponent}
      onClose={close}
      onBackdropPress={close}
      canSwipe={enableSwipeToClose}
    />
  )
}
