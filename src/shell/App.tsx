import { type ReactNode, use, useEffect } from 'react'
import { Provider } from 'react-redux'
import { persistor, store } from '../core/store'
import { platform } from '../platform/platform'
import { BluetoothProvider } from '../tester/BluetoothProvider'
import { ActionSheet } from '../ui/ActionSheet'
import { GuidedTourProvider } from '../ui/GuidedTour'
import { PhoneFrame } from '../ui/PhoneFrame'
import { CustomToastProvider } from '../ui/ToastProvider'
import { ErrorBoundary } from './ErrorBoundary'
import { Route } from './Route'
import { wire } from './wiring'

wire()

/** Shows nothing before the saved state is back: no screen must work on an empty one. */
function PersistenceGate({ children }: { children: ReactNode }) {
  use(persistor.restored)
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
