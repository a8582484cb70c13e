import { useEffect } from 'react'
import { PreProdDeviceInfo } from '../core/preProduction'
import { useCurrent } from '../core/readers'
import { store } from '../core/store'
import { strings } from '../i18n/strings'
import { IMAGE_CONSTANT } from '../ui/images'
import { Notice } from '../ui/Notice'
import { useNavigation } from '../ui/navigation'

/** In the place of a new device that has gone or is of no use here: the scan of the bench finds others. */
export function NoDevice() {
  const navigation = useNavigation()
  // The next screen need not tell it once more.
  useEffect(() => void store.dispatch({ type: 'SET_DEVICE_DISCONNECT', payload: false }), [])
  const isConnected = useCurrent(() => PreProdDeviceInfo.IsConnected)
  const { TESTER, ISDISCONNECTED } = strings.home_Autotest
  return (
    <Notice
      icon={IMAGE_CONSTANT.BluetoothDisconnected}
      text={isConnected ? strings.CalibrationScreen.FIBERTESTERNEEDED : TESTER + ISDISCONNECTED}
      action={{
        label: strings.bleText.LISTOFTESTERS,
        onPress: () => navigation.navigate('PreProdBleScanScreen'),
      }}
    />
  )
}
