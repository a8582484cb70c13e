/*
 * Draws the factory menu from the tables in factoryTools and opens the tool that is chosen. Tools
 * without a registered route are left out; the others are switched on and off by conditions read
 * through useCurrent, so the menu follows the tester while it is open. A pressed row navigates at
 * once or, if its tool has a code, first puts up a dialog that navigates after the right answer.
 * MPO tools are tiles below a row of their own and ask for no code.
 */
import { useState } from 'react'
import { CurrentDeviceInfo } from '../../core/current'
import { logInfo } from '../../core/log'
import { useCurrent } from '../../core/readers'
import { strings } from '../../i18n/strings'
import { SettingOption } from '../../settings/SettingOption'
import { NoTester } from '../../tester/NoTester'
import { BackBottomComponent } from '../../ui/BottomBar'
import { CodeDialog } from '../../ui/CodeDialog'
import { CustomScreen } from '../../ui/CustomScreen'
import { FitText } from '../../ui/FitText'
import { HeaderComponent } from '../../ui/HeaderComponent'
import { CommonActions, hasRoute, useNavigation } from '../../ui/navigation'
import { Section } from '../../ui/Section'
import styles from './FactoryMenuScreen.module.css'
import {
  deviceTools,
  type FactoryTool,
  type MenuTool,
  mpoTools,
  testingTools,
} from './factoryTools'

/**
 * Makes the route known to the typed navigation; undefined means that it takes no params.
 */
declare module '../../ui/navigation' {
  interface Routes {
    FactoryMenuScreen: undefined
  }
}

/**
 * The tables hold routes as plain strings, which the compiler does not check, so this decides at
 * run time what can be shown.
 */
const isThere = ({ route }: FactoryTool): boolean => hasRoute(route)

/**
 * A hook, to be called while a component renders; the function it returns is for event handlers.
 */
function useOpenTool(): (tool: FactoryTool) => void {
  const navigation = useNavigation()
  return ({ route, params }) => navigation.dispatch(CommonActions.navigate(route, params))
}

interface ToolDialogProps {
  tool: MenuTool
  access: NonNullable<MenuTool['access']>
  onClose: () => void
}

/** Asks for the code of a tool. */
function ToolDialog({ tool, access, onClose }: ToolDialogProps) {
  const openTool = useOpenTool()
  // The dialog is closed before the navigation, so that it does not stay open on the menu that is
  // left behind.
  const open = () => {
    logInfo(access.granted)
    onClose()
    openTool(tool)
  }
  // Gives CodeDialog the action to run for the right code, or undefined, upon which the dialog
  // stays and shows its error. The comparison is exact, so case and spaces count.
  const find = (typed: string) => {
    if (typed === access.code) return open
    logInfo('Enable Passsword in Factory Menu Screen')
    return undefined
  }
  return (
    <CodeDialog
      title={tool.label()}
      labelName={strings.TesterComponent.PASSWORD}
      placeholder={strings.TesterComponent.ENTERPASSWORD}
      find={find}
      onCancel={onClose}
    />
  )
}

function ToolRow({ tool }: { tool: MenuTool }) {
  const isEnabled = useCurrent(tool.isEnabled)
  const openTool = useOpenTool()
  const [isAsking, setAsking] = useState(false)
  const press = () => {
    if (tool.pressed) logInfo(tool.pressed)
    // From here a tool with a code can be opened by its dialog only.
    if (tool.access) setAsking(true)
    else openTool(tool)
  }
  return (
    <>
      <SettingOption
        label={tool.label()}
        icon={tool.icon}
        callback={press}
        isDisabled={!isEnabled}
        testId={`tool-${tool.route}`}
      />
      {isAsking && tool.access && (
        <ToolDialog tool={tool} access={tool.access} onClose={() => setAsking(false)} />
      )}
    </>
  )
}

function MpoTool({ tool }: { tool: FactoryTool }) {
  const isEnabled = useCurrent(tool.isEnabled)
  // The label is followed like the condition, because one of them contains the serial number of
  // the connected tester.
  const label = useCurrent(tool.label)
  const openTool = useOpenTool()
  return (
    <button
      type="button"
      className={styles.tile}
      disabled={!isEnabled}
      onClick={() => openTool(tool)}
      data-testid={`tool-${tool.route}`}
    >
      <FitText lines={2} smallest={0.8}>
        {label}
      </FitText>
    </button>
  )
}

/** A row that shows the tools of MPO testers below it. */
function MpoCalibration() {
  const [isOpen, setOpen] = useState(false)
  const tools = mpoTools.filter(isThere)
  // Without any tool the row would unfold to nothing. The return has to come after useState, since
  // hooks must run in the same order at each render.
  if (tools.length === 0) return null
  return (
    <>
      <SettingOption
        label="MPO Calibration"
        icon="MpoRole"
        callback={() => setOpen(!isOpen)}
        isOpen={isOpen}
        testId="MPOCalibration"
      />
      {isOpen && (
        <div className={styles.tiles}>
          {tools.map(tool => (
            <MpoTool key={tool.route} tool={tool} />
          ))}
        </div>
      )}
    </>
  )
}

const rowsOf = (tools: readonly MenuTool[]) =>
  tools.filter(isThere).map(tool => <ToolRow key={tool.route} tool={tool} />)

/** The maker's tools, behind their access codes. */
export default function FactoryMenuScreen() {
  const navigation = useNavigation()
  const isConnected = useCurrent(() => CurrentDeviceInfo.IsConnected === true)
  const goHome = () => {
    logInfo('Moved from Factory Menu screen to home screen')
    navigation.navigate('NewHomeScreen')
  }
  return (
    <CustomScreen isSafe>
      <HeaderComponent title={strings.FactoryMenuScreen.FACTORYMENU} />
      <main className={styles.cards} data-testid="FactoryMenuScreen">
        <Section className={styles.tools}>
          {rowsOf(testingTools)}
          <MpoCalibration />
          {rowsOf(deviceTools)}
        </Section>
        {!isConnected && <NoTester />}
      </main>
      <BackBottomComponent
        onclickBack={() => navigation.navigate('SettingScreen')}
        onclickHome={goHome}
      />
    </CustomScreen>
  )
}
