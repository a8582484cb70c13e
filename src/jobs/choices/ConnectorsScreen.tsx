import { CurrentProfile } from '../../core/currentProfile'
import { useCurrent } from '../../core/readers'
import { strings } from '../../i18n/strings'
import { ChooseScreen } from '../../ui/frames/ChooseScreen'
import { useNavigation } from '../../ui/navigation'
import { findConnectorMakers } from './connectors'

declare module '../../ui/navigation' {
  interface Routes {
    Connectors: undefined
  }
}

/** The makers of the connectors that the current job can take. */
export default function ConnectorsScreen() {
  const navigation = useNavigation()
  const connector = useCurrent(() => CurrentProfile.Connector)
  const texts = strings.Connector
  return (
    <ChooseScreen
      title={texts.CONNECTORS}
      current={{ label: texts.CUREENTCONNECTOR, value: connector?.Name }}
      heading={texts.SELECTMANUFACTURER}
      load={findConnectorMakers}
      notFoundText={texts.ERRORMESSAHE}
      row={{
        text: maker => maker,
        isCurrent: maker => maker === connector?.Manufacture,
        leadsOn: true,
        testID: 'connectorManufacturer',
      }}
      onChoose={maker => navigation.navigate('ConnectorsList', { item: maker })}
      log={{
        back: 'Moved from Connectors screen to profile details screen',
        home: 'Moved from Connectors screen to home screen',
      }}
    />
  )
}
