import { strings } from '../i18n/strings'
import { IMAGE_CONSTANT } from '../ui/images'
import { Notice } from '../ui/Notice'
import { useNavigation } from '../ui/navigation'

interface NoTesterProps {
  /** Where not any tester will do. */
  text?: string
}

/** In place of what only a tester can show; leads to where one is connected. */
export function NoTester({ text = strings.bleText.NOTESTERCONNECTED }: NoTesterProps) {
  const navigation = useNavigation()
  const { LISTOFTESTERS } = strings.bleText
  return (
    <Notice
      icon={IMAGE_CONSTANT.BluetoothDisconnected}
      text={text}
      action={{
        label: LISTOFTESTERS,
        onPress: () => navigation.navigate('BleScan'),
        testID: 'ConnectTester',
      }}
      testID="NoTester"
    />
  )
}
