/*
 * Shows the data of the connected tester and of its reference in two cards, and passes them on as
 * a picture or as a CSV table. Both records are read live, and toDeviceData and toReferenceData
 * turn them into plain data on each render. The cards and the table are fed from those same two
 * objects, so a shared file matches what is on the screen. The kind of tester decides whether the
 * references are laid out fiber by fiber or as a general group.
 */
import { type ReactNode, useRef } from 'react'
import { CurrentDeviceInfo, SetRefDetailInfo } from '../../core/current'
import { logError, toJson } from '../../core/log'
import { useCurrent } from '../../core/readers'
import { useAppSelector } from '../../core/store'
import { ToastService, ToastTime } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import { platform } from '../../platform/platform'
import { ActionButton } from '../../ui/ActionButton'
import { BackBottomComponent } from '../../ui/BottomBar'
import { CustomScreen } from '../../ui/CustomScreen'
import { HeaderComponent } from '../../ui/HeaderComponent'
import { IMAGE_CONSTANT } from '../../ui/images'
import { useNavigation } from '../../ui/navigation'
import { Section } from '../../ui/Section'
import { PictureButton } from '../PictureButton'
import styles from './CommonDataScreen.module.css'
import { DataGroup } from './DataGroup'
import { MPOSetRefData } from './MPOSetRefData'
import { type Data, isMpoTester, toDeviceData, toLabel, toReferenceData } from './testerData'
import { toDataCsv } from './testerDataCsv'

declare module '../../ui/navigation' {
  interface Routes {
    CommonDataScreen: undefined
  }
}

/**
 * A fixed name: each export writes to the same file, so tables do not pile up.
 */
const CSV = 'data.csv'

/**
 * Handles its own failures with a log entry and a toast and does not reject on them, which is why
 * the button may call it without awaiting it.
 */
async function shareData(items: readonly Data[]): Promise<void> {
  try {
    await platform.files.write(CSV, toDataCsv(items))
    const outcome = await platform.share.shareFile(CSV)
    // Sharing reports a failure as an outcome instead of throwing. Throwing here sends it down the
    // same path as a failed write; any other outcome ends quietly.
    if (outcome === 'failed') throw new Error('Not shared')
  } catch (error) {
    logError(`No table of the tester's data | ${toJson(error)}`)
    ToastService.show(strings.Toast.FAILEDSAVECSVREPORT, 'error', ToastTime.LONG)
  }
}

interface DataSectionProps {
  /** Of the record. */
  name: string
  /**
   * Used only to find out whether there is anything to show; the drawing itself is up to the
   * children.
   */
  data: Data
  children: ReactNode
}

function DataSection({ name, data, children }: DataSectionProps) {
  // Counts fields, not their contents: a record whose fields are all undefined still counts as
  // data.
  const isEmpty = Object.keys(data).length === 0
  return (
    <Section title={toLabel(name)}>
      <div className={styles.data} data-testid={name}>
        {isEmpty ? strings.SelectProjectAndProfile.NODATAAVAILABLE : children}
      </div>
    </Section>
  )
}

/** All that the app knows of the connected tester and its reference. */
export default function CommonDataScreen() {
  const navigation = useNavigation()
  const deviceId = useAppSelector(state => state.devicesInfo.deviceId)
  const tester = useCurrent(() => CurrentDeviceInfo)
  const reference = useCurrent(() => SetRefDetailInfo)
  // Marks the part that PictureButton is given, the two cards without header and buttons.
  const shown = useRef<HTMLDivElement>(null)
  const device = toDeviceData(tester)
  // Needs the tester as well as the reference, and the id of the device from the store.
  const references = toReferenceData(tester, reference, deviceId)
  const texts = strings.CommonDataScreen
  return (
    <CustomScreen isSafe>
      <HeaderComponent title={strings.TesterComponent.COMMONDATA} />
      <main className={styles.content} data-testid="CommonDataScreen">
        <div ref={shown} className={styles.cards}>
          <DataSection name="CurrentDeviceInfo" data={device}>
            <DataGroup data={device} />
          </DataSection>
          <DataSection name="SetReferenceDetails" data={references}>
            {isMpoTester(tester) ? (
              <MPOSetRefData data={references} />
            ) : (
              <DataGroup data={references} />
            )}
          </DataSection>
        </div>
      </main>
      <div className={styles.foot}>
        <PictureButton
          label={texts.DATASAVE}
          shown={shown}
          saved={strings.Toast.TESTERDATASAVESUCCESSFULLY}
          failed={strings.Toast.FAILEDSAVETESTERDATA}
        />
        <ActionButton
          tag="negative"
          icon={IMAGE_CONSTANT.PDFIcon}
          label={texts.DATACSVSAVE}
          onPress={() => void shareData([device, references])}
          testID="ShareTesterData"
        />
      </div>
      <BackBottomComponent
        onclickBack={() => navigation.goBack()}
        onclickHome={() => navigation.navigate('NewHomeScreen')}
      />
    </CustomScreen>
  )
}
