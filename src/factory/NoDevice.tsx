import { useEffect } from 'react'
import { store } from '../core/store'
import { strings } from '../i18n/strings'
import { IMAGE_CONSTANT } from '../ui/images'
import { Notice } from '../ui/Notice'
import { useNavigation } from '../ui/navigation'

/** In the place of a new device that has gone: the scan of the bench finds the next one. */
export function NoDevice() {
  const navigation = useNavigation()
  // The next screen need not tell it once more.
  useEffect(() => void store.dispatch({ type: 'SET_DEVICE_DISCONNECT', payload: false }), [])
  const { TESTER, ISDISCONNECTED } = strings.home_Autotest
  return (
    <Notice
      icon={IMAGE_CONSTANT.BluetoothDisconnected}
      text={TESTER + ISDISCONNECTED}
      action={{
        label: strings.bleText.LISTOFTESTERS,
        onPress: () => navigation.navigate('PreProdBleScanScreen'),
      }}
    />
  )
}
