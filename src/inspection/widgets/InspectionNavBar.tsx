import { strings } from '../../i18n/strings'
import { BackBottomComponent, BarButton } from '../../ui/BottomBar'
import { IMAGE_CONSTANT } from '../../ui/images'

interface InspectionNavBarProps {
  onBack: () => void
  onHome: () => void
  onSave?: () => void
  saveEnabled?: boolean
  showSave?: boolean
}

export const InspectionNavBar = ({
  onBack,
  onHome,
  onSave,
  saveEnabled = true,
  showSave = true,
}: InspectionNavBarProps) => (
  <BackBottomComponent onclickBack={onBack} onclickHome={onHome}>
    {showSave && (
      <BarButton
        picture={IMAGE_CONSTANT.FiberNavSaveIcon}
        label={strings.SummaryAutoTestScreen.INSPECTION_SAVE}
        onPress={onSave}
        disabled={!saveEnabled}
        testID="InspectionSave"
      >
        {strings.SummaryAutoTestScreen.INSPECTION_SAVE}
      </BarButton>
    )}
  </BackBottomComponent>
)
