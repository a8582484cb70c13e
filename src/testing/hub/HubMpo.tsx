import { useState } from 'react'
import { isMPOFeatureEnabled } from '../../core/constants'
import { CurrentDeviceInfo } from '../../core/current'
import { useCurrent } from '../../core/readers'
import { strings } from '../../i18n/strings'
import { isCableReferenced } from '../../measurement/mpoReference'
import { LiveCable } from '../../mpo/LiveCable'
import { NoTester } from '../../tester/NoTester'
import { CustomBottomSheet } from '../../ui/CustomBottomSheet'
import { IMAGE_CONSTANT } from '../../ui/images'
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
  if (!isMPOFeatureEnabled) return null
  if (!isConnected) return <NoTester />
  return (
    <LiveCable
      isReferenceDone={isReferenceDone}
      onReferenceMissing={() => hub.popup.set('valuesMissing')}
    />
  )
}

/** What an MPO tester can do beside testing, on a sheet of its own. */
export function MpoTools({ hub }: { hub: TestHub }) {
  const now = useHubConditions(hub)
  const [isOpen, setOpen] = useState(false)
  const referenceTime = useMpoReferenceTime()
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
            referenceTime={referenceTime}
            onPressed={close}
          />
        </div>
      </CustomBottomSheet>
    </>
  )
}
