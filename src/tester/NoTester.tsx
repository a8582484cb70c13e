import { strings } from '../i18n/strings'
import { IMAGE_CONSTANT } from '../ui/images'
import { Notice } from '../ui/Notice'
import { useNavigation } from '../ui/navigation'

/** In place of what only a tester can show; leads to where one is connected. */
export function NoTester() {
  const navigation = useNavigation()
  const { NOTESTERCONNECTED, LISTOFTESTERS } = strings.bleText
  return (
    <Notice
      icon={IMAGE_CONSTANT.BluetoothDisconnected}
      text={NOTESTERCONNECTED}
      action={{
        label: LISTOFTESTERS,
        onPress: () => navigation.navigate('BleScan'),
        testID: 'ConnectTester',
      }}
      testID="NoTester"
    />
  )
}
