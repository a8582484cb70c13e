import { CurrentProfile } from '../../core/currentProfile'
import { useCurrent } from '../../core/readers'
import { strings } from '../../i18n/strings'
import { ChooseScreen } from '../../ui/frames/ChooseScreen'
import { useNavigation } from '../../ui/navigation'
import { findCableMakers } from './cables'

declare module '../../ui/navigation' {
  interface Routes {
    Cables: undefined
  }
}

/** The makers of the cables that the current job can take. */
export default function CablesScreen() {
  const navigation = useNavigation()
  const cable = useCurrent(() => CurrentProfile.Cable)
  return (
    <ChooseScreen
      title={strings.Cables.CABLES}
      current={{ label: strings.SummaryAutoTestScreen.CABLE, value: cable.Name }}
      heading={strings.Cables.SELECTMANUFACTURER}
      load={findCableMakers}
      notFoundText={strings.Connector.ERRORMESSAHE}
      row={{
        text: maker => maker,
        isCurrent: maker => maker === cable.Manufacture,
        leadsOn: true,
        testID: 'Cable_Manufacturer_Name',
      }}
      onChoose={maker => navigation.navigate('SelectCablesType', { item: maker })}
      log={{
        back: 'Moved from Cables screen to profile details screen',
        home: 'Moved from Cables screen to home screen',
      }}
    />
  )
}
