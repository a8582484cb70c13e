import { strings } from '../../i18n/strings'
import { BackBottomComponent, BarButton } from '../../ui/BottomBar'
import { IMAGE_CONSTANT } from '../../ui/images'
import { useBackButton } from '../../ui/overlays'

interface InspectionNavBarProps {
  onBack: () => void
  onHome: () => void
  onSave?: () => void
  saveEnabled?: boolean
  showSave?: boolean
}

/** The phone's back button does the same as its own: here it doesn't ask whether to close the app. */
export function InspectionNavBar({
  onBack,
  onHome,
  onSave,
  saveEnabled = true,
  showSave = true,
}: InspectionNavBarProps) {
  const { INSPECTION_SAVE } = strings.SummaryAutoTestScreen
  useBackButton(() => {
    onBack()
    return true
  })
  return (
    <BackBottomComponent onclickBack={onBack} onclickHome={onHome}>
      {showSave && (
        <BarButton
          picture={IMAGE_CONSTANT.FiberNavSaveIcon}
          label={INSPECTION_SAVE}
          onPress={onSave}
          disabled={!saveEnabled}
          testID="InspectionSave"
        >
          {INSPECTION_SAVE}
        </BarButton>
      )}
    </BackBottomComponent>
  )
}
