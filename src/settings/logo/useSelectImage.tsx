import { useState } from 'react'
import { strings } from '../../i18n/strings'
import { openPicture, type Picture, type PicturePart, redrawPicture } from '../../platform/pictures'
import { platform } from '../../platform/platform'
import { useActionSheet } from '../../ui/ActionSheet'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { CropDialog } from './CropDialog'
import { checkPermission } from './checkPermission'

const Source = { GALLERY: 1, CAMERA: 2 } as const

/** In dots. Enough for a sharp print at the head of a page. */
const LONGEST_SIDE = 512

interface Question {
  image: HTMLImageElement
  /** Without a part the user wants none of it. */
  answer: (part?: PicturePart) => void
}

/** Lets the user take a photo or choose a picture, and the part of it that counts. */
export function useSelectImage() {
  const { showActionSheet } = useActionSheet()
  const [question, setQuestion] = useState<Question>()
  const [isExplaining, setExplaining] = useState(false)

  const take = async (source: number): Promise<Picture | undefined> => {
    const isNewPhoto = source === Source.CAMERA
    if (isNewPhoto) {
      const state = await checkPermission('camera', () => setExplaining(true))
      if (state !== 'granted') return undefined
      // He may have thought about it for a while.
      if (platform.filePicker.needsTap()) return onImageSelect()
    }
    const file = await platform.filePicker.pick(['image/*'], { isNewPhoto })
    if (!file) return undefined
    const { image, close } = await openPicture(file)
    const part = await new Promise<PicturePart | undefined>(answer =>
      setQuestion({ image, answer }),
    )
    setQuestion(undefined)
    close()
    return part && redrawPicture(file, LONGEST_SIDE, part)
  }
  /** Never ends when the user closes the question, so nothing may wait for it. */
  const onImageSelect = () =>
    new Promise<Picture | undefined>((resolve, reject) => {
      const { SELECT_COMPANY_LOGO, CAPTURE_PHOTO, OPEN_GALLERY } = strings.ProfileDetailsScreen
      const actions = [
        { id: Source.CAMERA, title: CAPTURE_PHOTO },
        { id: Source.GALLERY, title: OPEN_GALLERY },
      ]
      showActionSheet({ title: SELECT_COMPANY_LOGO, actions }, source =>
        take(source).then(resolve, reject),
      )
    })
  const dialog = question ? (
    <CropDialog {...question} />
  ) : (
    isExplaining && (
      <PopupModalComponent
        labelName={strings.Permissions.cameraPermisssion}
        descriptionName={strings.Permissions.cameraIsRequired}
        okButtonText={strings.Alert.SETTING}
        onpressOK={() => {
          setExplaining(false)
          void platform.permissions.openSettings()
        }}
        onpressCancel={() => setExplaining(false)}
      />
    )
  )
  return { onImageSelect, dialog }
}
