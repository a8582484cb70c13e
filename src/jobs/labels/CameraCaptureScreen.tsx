/*
 * Shows the camera's picture, takes a photo, has its text read and hands the lines to the screen
 * that asked. The state starts at 'opening', becomes 'ready' or 'refused', and is 'reading' while
 * a photo is worked on; the buttons and the notice follow from it. The text reader is opened once
 * for the life of the screen and the camera once for each attempt. Both are kept in refs and
 * closed by the cleanup of their effects.
 */
import { useEffect, useRef, useState } from 'react'
import { LogCategory } from '../../core/constants'
import { CurrentProfile } from '../../core/currentProfile'
import { logError } from '../../core/log'
import { ToastService, ToastTime } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import type { OpenCamera } from '../../platform/camera'
import { platform } from '../../platform/platform'
import type { TextReader } from '../../platform/textRecognition'
import { pathOfJob } from '../../repositories/jobFiles'
import { readLabels } from '../../repositories/labelFiles'
import { ActionButton } from '../../ui/ActionButton'
import { CustomScreen } from '../../ui/CustomScreen'
import { HeaderComponent } from '../../ui/HeaderComponent'
import { IMAGE_CONSTANT } from '../../ui/images'
import { Notice } from '../../ui/Notice'
import { useNavigation, useRoute } from '../../ui/navigation'
import { useBackButton } from '../../ui/overlays'
import styles from './CameraCaptureScreen.module.css'
import { matchLabels } from './matchLabels'

declare module '../../ui/navigation' {
  interface Routes {
    /** Where the lines go that were read, as `scannedLabels`. */
    CameraCaptureScreen: {
      /**
       * A screen added here must accept both `scannedLabels` and `skipAutoStartOnFocus`, since
       * goBack sends the pair to whichever one is named.
       */
      returnScreen: 'Home_AutoTest' | 'TestScreen' | 'SimplexFiberCableScreen'
    }
  }
}

const complain = (text: string) => ToastService.show(text, 'error', ToastTime.LONG)

async function readPhoto(photo: ImageData, reader: TextReader): Promise<string[]> {
  // A failure here is not caught but passed on to takePhoto, which tells the user; only missing
  // labels are put up with.
  const lines = await reader.read(photo)
  // Without its labels the lines stay as they are.
  const labels = await readLabels(pathOfJob(CurrentProfile)).catch(() => [])
  return matchLabels(lines, labels)
}

/** Reads the label of a cable through the camera. */
export default function CameraCaptureScreen() {
  const navigation = useNavigation()
  const { returnScreen } = useRoute<'CameraCaptureScreen'>().params
  const view = useRef<HTMLVideoElement>(null)
  const frame = useRef<HTMLDivElement>(null)
  const camera = useRef<OpenCamera>(null)
  const reader = useRef<TextReader>(null)
  // 'refused' stands for any failure to open the camera, not just a denied permission, because the
  // handler below does not tell them apart.
  const [state, setState] = useState<'opening' | 'ready' | 'refused' | 'reading'>('opening')
  const [attempt, setAttempt] = useState(1)

  useEffect(() => {
    // Kept apart from the camera's effect, so that asking for the camera again does not close and
    // reopen the reader.
    reader.current = platform.textRecognition.open()
    return () => reader.current?.close()
  }, [])
  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt asks the user again
  useEffect(() => {
    // The video element is rendered in each state, 'refused' included, so the ref is set whenever
    // this effect runs. Moving the element into one of the branches below would break the retry.
    const opened = platform.camera.open(view.current!)
    camera.current = opened
    opened.ready.then(
      () => setState('ready'),
      error => {
        logError('The camera does not open', LogCategory.ACTION, error)
        setState('refused')
      },
    )
    // Runs on leaving and also before the next attempt, so the earlier camera is closed before
    // another is opened.
    return () => opened.close()
  }, [attempt])

  const goBack = (scannedLabels?: string[]) => {
    // Reading goes on after Cancel or Back has been pressed. Without this check its late result
    // would navigate a second time, from a screen that the user has already left.
    if (!navigation.isFocused()) return
    // Cancelling passes no labels, but the flag goes along either way.
    const params = { scannedLabels, skipAutoStartOnFocus: true }
    navigation.popTo(returnScreen, params, { merge: true })
  }
  // Back takes the same way as the Cancel button, so the screen that asked gets its parameters
  // here too.
  useBackButton(() => {
    goBack()
    return true
  })
  const takePhoto = async () => {
    setState('reading')
    // Holds the message for the step under way: a throw while the photo is taken reports
    // CAPTURE_FAILED, and one after that reports OCR_FAILED.
    let failure = strings.Toast.CAPTURE_FAILED
    try {
      const photo = camera.current!.takePhoto(frame.current!)
      failure = strings.Toast.OCR_FAILED
      const lines = await readPhoto(photo, reader.current!)
      // Returns without going to 'ready', so the button stays busy while the screen is being left.
      if (lines.length > 0) return goBack(lines)
      complain(strings.Toast.NOTEXTRECOGNIZEINVISIBLESURFACE)
    } catch (error) {
      logError('Error recognizing text', LogCategory.ACTION, error)
      complain(failure)
    }
    // Reached after an empty result and after a failure alike; without it the button would go on
    // showing that it is busy.
    setState('ready')
  }
  const texts = strings.SaveAsBottomSheet
  return (
    <CustomScreen isSafe>
      <HeaderComponent title={strings.home_Autotest.CAMERASCREENTITLE} />
      <main className={styles.content} data-testid="CameraScreen">
        <video ref={view} className={styles.view} autoPlay playsInline muted />
        {state === 'refused' ? (
          <div className={styles.refused}>
            <Notice
              icon={IMAGE_CONSTANT.CameraIcon}
              title={texts.CAMERA_PERMISSION_DENIED}
              text={texts.CAMERA_PERMISSION_DENIED_MSG}
              action={{
                label: strings.SetReference.RETRY,
                onPress: () => {
                  // Leaving 'refused' brings the frame back, which takePhoto needs, while the
                  // button stays disabled until the camera is ready. The raised attempt is what
                  // makes the effect run again.
                  setState('opening')
                  setAttempt(attempt + 1)
                },
                testID: 'OpenCameraAgain',
              }}
            />
          </div>
        ) : (
          <>
            <div ref={frame} className={styles.frame} />
            <p className={styles.hint}>{texts.CAMERA_DESCRIPTION}</p>
          </>
        )}
      </main>
      <div className={styles.buttons}>
        <ActionButton
          tag="negative"
          label={strings.CAMERAMCAPTURECOMPONENT.CANCEL}
          onPress={() => goBack()}
          testID="CancelPhoto"
        />
        <ActionButton
          icon={IMAGE_CONSTANT.CameraIcon}
          label={
            state === 'reading'
              ? strings.CAMERAMCAPTURECOMPONENT.PROCESSING
              : strings.CAMERAMCAPTURECOMPONENT.CAPTURE
          }
          isLoading={state === 'reading'}
          disabled={state === 'opening' || state === 'refused'}
          onPress={takePhoto}
          testID="TakePhoto"
        />
      </div>
    </CustomScreen>
  )
}
