import { useEffect } from 'react'
import { PERMISSIONS_SHOWN_KEY } from '../core/names'
import { strings } from '../i18n/strings'
import type { PermissionKind, Permissions } from '../platform/permissions'
import { platform } from '../platform/platform'
import { CommonActions, useNavigation } from '../ui/navigation'
import { LogoPage } from './LogoPage'

declare module '../ui/navigation' {
  interface Routes {
    AppStartPermissionScreen: undefined
  }
}

/** What finding a tester and telling about it need; the system asks only for what it guards. */
const wanted: PermissionKind[] = ['location', 'bluetooth', 'notifications']

/** A refusal is no reason to stop: the screens that need the permission say so again. */
async function askAll(permissions: Permissions): Promise<void> {
  try {
    for (const kind of wanted) await permissions.request(kind)
  } catch (error) {
    console.warn('Error requesting permissions', error)
  }
  try {
    await platform.keyValue.set(PERMISSIONS_SHOWN_KEY, 'true')
  } catch (error) {
    console.error('Failed to save permission screen status', error)
  }
}

export default function AppStartPermissionScreen() {
  const navigation = useNavigation()
  useEffect(() => {
    void askAll(platform.permissions).then(() =>
      navigation.dispatch(CommonActions.reset({ index: 0, routes: [{ name: 'NewHomeScreen' }] })),
    )
  }, [navigation])
  return <LogoPage name={strings.SplashScreen.MARVEX} testID="AppStartPermissionScreen" />
}
