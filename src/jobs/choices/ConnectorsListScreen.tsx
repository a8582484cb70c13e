import { CurrentProfile } from '../../core/currentProfile'
import { useCurrent } from '../../core/readers'
import type { ConnectorModel } from '../../core/records'
import { strings } from '../../i18n/strings'
import { ChooseScreen } from '../../ui/frames/ChooseScreen'
import { useNavigation, useRoute } from '../../ui/navigation'
import { returnToJob } from '../returnToJob'
import { saveChoice } from './choices'
import { findConnectors } from './connectors'

declare module '../../ui/navigation' {
  interface Routes {
    /** The maker whose connectors are shown. */
    ConnectorsList: { item: string }
  }
}

/** The connectors of one maker; a tap puts one into the current job. */
export default function ConnectorsListScreen() {
  const navigation = useNavigation()
  const { item: maker } = useRoute<'ConnectorsList'>().params
  const current = useCurrent(() => CurrentProfile.Connector)

  const updateProfileConnector = async (Connector: ConnectorModel) => {
    await saveChoice(
      { Connector },
      {
        saved: 'Connectors update in current profile and go to profile details screen',
        notSaved: 'Your Connectors value is not changed',
      },
    )
    returnToJob(navigation)
  }
  const texts = strings.ConnectorList
  return (
    <ChooseScreen
      title={strings.Connector.CONNECTORS}
      current={{ label: texts.CUREENTCONNECTOR, value: current?.Name }}
      heading={`${texts.SELECTCONNECTOR} (${maker})`}
      load={() => findConnectors(maker)}
      notFoundText={strings.Connector.ERRRODETAILS}
      row={{
        text: ({ Name }) => Name,
        isCurrent: ({ Name, Manufacture }) =>
          Name === current?.Name && Manufacture === current.Manufacture,
        testID: 'ConnectorItem',
      }}
      onChoose={updateProfileConnector}
      failureText={strings.Alert.SOMETHINGWASWRONGYOURCONNECTORVALUEISNOTCHANGED}
      log={{
        back: 'Moved from select Connectors type screen to profile details screen',
        home: 'Moved from select Connectors type screen to home screen',
      }}
    />
  )
}
