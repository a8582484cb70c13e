import { NextLabelComponent } from '../jobs/labels/NextLabelComponent'
import { RecognizetextModalComponent } from '../jobs/labels/RecognizetextModalComponent'
import { useNavigation, useRoute } from '../ui/navigation'
import type { LabellingScreen } from './routes'

interface CableLabelProps {
  /** To which the camera leads back. */
  screen: LabellingScreen
  /** Null until it is known. */
  label: string | null
  onChoose: (label: string) => void
}

/** The label of the next test, which can also be read from the cable. */
export function CableLabel({ screen, label, onChoose }: CableLabelProps) {
  const navigation = useNavigation<LabellingScreen>()
  const lines = useRoute<LabellingScreen>().params?.scannedLabels
  const forget = () => navigation.setParams({ scannedLabels: undefined })
  const openCamera = () => {
    forget()
    navigation.navigate('CameraCaptureScreen', { returnScreen: screen })
  }
  return (
    <>
      <NextLabelComponent nextLabel={label} setNextLabel={onChoose} openCamera={openCamera} />
      {lines && (
        <RecognizetextModalComponent
          data={lines}
          backBtn={openCamera}
          cancelBtn={forget}
          okayBtn={chosen => {
            forget()
            onChoose(chosen)
          }}
        />
      )}
    </>
  )
}
