import { useState } from 'react'
import { isMPOFeatureEnabled } from '../../core/constants'
import { CurrentDeviceInfo } from '../../core/current'
import { useLiveValue } from '../../core/liveValue'
import { useCurrent } from '../../core/readers'
import { stopFaultLocator } from '../../drivers/stopInstruments'
import { strings } from '../../i18n/strings'
import { isCableReferenced } from '../../measurement/mpoReference'
import { LiveCable } from '../../mpo/LiveCable'
import { NoTester } from '../../tester/NoTester'
import { CustomBottomSheet } from '../../ui/CustomBottomSheet'
import { IMAGE_CONSTANT } from '../../ui/images'
import { Remark } from '../../ui/Remark'
import { useMpoReferenceTime } from '../setReference/setReferenceMpo'
import styles from './HubMpo.module.css'
import { HubTool } from './HubTool'
import { mpoToolRows } from './hubControls'
import { ToolRows } from './ToolRows'
import type { TestHub } from './testHub'
import { useHubConditions } from './useHubConditions'

export function MpoSection({ hub }: { hub: TestHub }) {
  const isReferenceDone = useCurrent(isCableReferenced)
  const isConnected = useCurrent(() => CurrentDeviceInfo.IsConnected === true)
  const isLocatorOn = useLiveValue(hub.tools.state, ({ vflOn }) => vflOn)
  if (!isMPOFeatureEnabled) return null
  if (!isConnected) return <NoTester />
  const { VFLBTNTEXT, ON } = strings.home_Autotest
  const stop = () => stopFaultLocator().then(() => hub.tools.readVFLStatus())
  return (
    <>
      {isLocatorOn && (
        // The tester sees no cable meanwhile.
        <Remark
          action={{ label: strings.ToneGenerator.STOP, onPress: stop, testID: 'StopLocator' }}
          testID="LocatorOn"
        >
          {`${VFLBTNTEXT}: ${ON}`}
        </Remark>
      )}
      <LiveCable
        isReferenceDone={isReferenceDone}
        onReferenceMissing={() => hub.popup.set('valuesMissing')}
      />
    </>
  )
}

/** What an MPO tester can do beside testing, on a sheet of its own. */
export function MpoTools({ hub }: { hub: TestHub }) {
  const now = useHubConditions(hub)
  const [isOpen, setOpen] = useState(false)
  const referenceTime = useMpoReferenceTime()
  // It may have been taken with another far tester.
  const isReferenceDone = useCurrent(isCableReferenced)
  const isMpo = useCurrent(() => CurrentDeviceInfo.MPOTesterON)
  if (!isMpo) return null
  const { TOOLS } = strings.home_Autotest
  const close = () => setOpen(false)
  return (
    <>
      <HubTool
        label={TOOLS}
        picture={IMAGE_CONSTANT.toolsIc}
        onPress={() => setOpen(true)}
        testID="btnTools"
      />
      <CustomBottomSheet visible={isOpen} onClose={close} headerTitle={TOOLS} enableSwipeToClose>
        <div className={styles.tools}>
          <ToolRows
            hub={hub}
            rows={mpoToolRows}
            now={now}
            referenceTime={isReferenceDone ? referenceTime : null}
            onPressed={close}
          />
        </div>
      </CustomBottomSheet>
    </>
  )
}
