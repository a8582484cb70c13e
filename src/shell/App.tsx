import { type ReactNode, use, useEffect } from 'react'
import { Provider } from 'react-redux'
import { pause } from '../core/pause'
import { persistor, store } from '../core/store'
import { setLanguage } from '../i18n/strings'
import { platform } from '../platform/platform'
import { SignedOutNotice } from '../sync/SignedOutNotice'
import { BluetoothProvider } from '../tester/BluetoothProvider'
import { ActionSheet } from '../ui/ActionSheet'
import { GuidedTourProvider } from '../ui/GuidedTour'
import { PhoneFrame } from '../ui/PhoneFrame'
import { CustomToastProvider } from '../ui/ToastProvider'
import { ErrorBoundary } from './ErrorBoundary'
import { Route } from './Route'
import { wire } from './wiring'

wire()

/** A dead network must not keep a technician from his app: it speaks English until the texts come. */
const LANGUAGE_MS = 3000

async function prepare(): Promise<void> {
  await persistor.restored
  const { localization } = store.getState().settingInfo
  // What goes wrong is told when there is a screen.
  await Promise.race([setLanguage(localization).catch(() => {}), pause(LANGUAGE_MS)])
}

const prepared = prepare()

/** Shows nothing before the saved state is back: no screen must work on an empty one. */
function PersistenceGate({ children }: { children: ReactNode }) {
  use(prepared)
  return children
}

export default function App() {
  useEffect(() => {
    void platform.keepAwake.hold()
  }, [])
  return (
    <PhoneFrame>
      <ErrorBoundary>
        <Provider store={store}>
          <PersistenceGate>
            <CustomToastProvider>
              <BluetoothProvider>
                <GuidedTourProvider>
                  <ActionSheet>
                    <Route />
                    <SignedOutNotice />
                  </ActionSheet>
                </GuidedTourProvider>
              </BluetoothProvider>
            </CustomToastProvider>
          </PersistenceGate>
        </Provider>
      </ErrorBoundary>
    </PhoneFrame>
  )
}
