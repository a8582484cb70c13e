import { strings } from '../i18n/strings'
import { type Picture, redrawPicture } from '../platform/pictures'
import { platform } from '../platform/platform'
import { useActionSheet } from '../ui/ActionSheet'

const Source = { GALLERY: 1, CAMERA: 2 } as const

/** In dots. Enough for a sharp print at the head of a page. */
const LONGEST_SIDE = 512

/** Lets the user take a photo or choose a picture. */
export function useSelectImage() {
  const { showActionSheet } = useActionSheet()

  const take = async (source: number): Promise<Picture | undefined> => {
    const isNewPhoto = source === Source.CAMERA
    const file = await platform.filePicker.pick(['image/*'], { isNewPhoto })
    return file && redrawPicture(file, LONGEST_SIDE)
  }
  /** Never ends when the user closes the question, so nothing may wait for it. */
  const onImageSelect = () =>
    new Promise<Picture | undefined>((resolve, reject) => {
      const { CAPTURE_PHOTO, OPEN_GALLERY } = strings.ProfileDetailsScreen
      const actions = [
        { id: Source.CAMERA, title: CAPTURE_PHOTO },
        { id: Source.GALLERY, title: OPEN_GALLERY },
      ]
      showActionSheet({ actions }, source => take(source).then(resolve, reject))
    })
  return { onImageSelect }
}
