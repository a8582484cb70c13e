/*
 * Turns the route's parameters into an Inspection and shows the capture view for it. The same
 * parameters go to the Inspection and, as props, to the view.
 */
import { useEffect, useState } from 'react'
import { ToastService, ToastTime } from '../core/toastService'
import { strings } from '../i18n/strings'
import { CustomScreen } from '../ui/CustomScreen'
import { useNavigation, useRoute } from '../ui/navigation'
import { InspectionCapture } from './InspectionCapture'
import { Inspection } from './inspection'
import { DEFAULT_SM_TABLE } from './limitChoices'

/** Looks at the end faces of a label with a probe, and judges them. */
export default function FiberInspectionScreen() {
  const { params = {} } = useRoute<'FiberInspection'>()
  const navigation = useNavigation()
  const { demoMode = false, ...given } = params
  // Defaults come first, so that what the route gives wins: with fiberNo 2 alone the result is
  // fiber 2, end 1 and the default table.
  const inspected = { fiberNo: 1, fiberEnd: 1, smTable: DEFAULT_SM_TABLE, ...given }
  // State keeps the first object for as long as the screen is mounted; a new one at each render
  // would lose the running inspection.
  const [inspection] = useState(() => new Inspection(inspected, demoMode))
  // What open() returns becomes the cleanup of the effect, which React runs when the screen is
  // left.
  useEffect(() => inspection.open(), [inspection])
  return (
    <CustomScreen isSafe>
      <InspectionCapture
        {...inspected}
        inspection={inspection}
        onSaveFailed={() =>
          ToastService.show(strings.Toast.FIBERINSPECTIONSAVEFAILED, 'error', ToastTime.LONG)
        }
        onClose={() => navigation.goBack()}
        onHome={() => navigation.navigate('Home_AutoTest')}
      />
    </CustomScreen>
  )
}
