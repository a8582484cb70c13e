import { type RefObject, useState } from 'react'
import { logError, toJson } from '../core/log'
import { ToastService, ToastTime } from '../core/toastService'
import { platform } from '../platform/platform'
import { ActionButton } from '../ui/ActionButton'
import { IMAGE_CONSTANT } from '../ui/images'

/** A file name for every system: none of them takes all the signs of a time. */
const pictureName = (): string => `${new Date().toISOString().replaceAll(':', '-')}.jpg`

interface PictureButtonProps {
  label: string
  /** What the picture shows, whole. */
  shown: RefObject<HTMLElement | null>
  /** What the user is told. */
  saved: string
  failed: string
}

/** Puts a picture of what is shown where the user wants it. */
export function PictureButton({ label, shown, saved, failed }: PictureButtonProps) {
  const [isSaving, setSaving] = useState(false)
  const save = async () => {
    setSaving(true)
    try {
      const picture = await platform.screenPicture.take(shown.current!, 0.9)
      const file = new File([picture], pictureName(), { type: picture.type })
      const isSaved = await platform.documents.saveAs(file)
      if (isSaved) ToastService.show(saved, 'success', ToastTime.LONG)
    } catch (error) {
      logError(`No picture of the screen | ${toJson(error)}`)
      ToastService.show(failed, 'error', ToastTime.LONG)
    }
    setSaving(false)
  }
  return (
    <ActionButton
      icon={IMAGE_CONSTANT.SaveIcon}
      label={label}
      isLoading={isSaving}
      onPress={save}
      testID="SavePicture"
    />
  )
}
