import {
  type ComponentPropsWithRef,
  type CSSProperties,
  createContext,
  type ReactNode,
  use,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react'
import { classNames } from './classNames'
import type { ImageSource } from './images'
import styles from './Menu.module.css'
import { Modal } from './Modal'
import { Picture } from './Picture'

interface MenuState {
  /** Where the trigger stood when the menu was opened; none while it is closed. */
  trigger: DOMRect | null
  open(trigger: DOMRect): void
  close(): void
}

const MenuContext = createContext<MenuState | null>(null)

function useMenu(): MenuState {
  const menu = use(MenuContext)
  if (!menu) throw new Error('Menu components must be used inside a <Menu> component.')
  return menu
}

/** A panel of actions under a button. */
export function Menu({ children }: { children: ReactNode }) {
  const [trigger, open] = useState<DOMRect | null>(null)
  const menu = useMemo<MenuState>(() => ({ trigger, open, close: () => open(null) }), [trigger])
  return (
    <MenuContext value={menu}>
      <div className={styles.menu}>{children}</div>
    </MenuContext>
  )
}

interface TriggerProps extends Omit<ComponentPropsWithRef<'button'>, 'onClick'> {
  testID?: string
}

export function MenuTrigger({ testID, className, ...button }: TriggerProps) {
  const { trigger, open } = useMenu()
  return (
    <button
      type="button"
      aria-haspopup="menu"
      aria-expanded={Boolean(trigger)}
      className={classNames(styles.trigger, className)}
      data-testid={testID}
      {...button}
      onClick={event => open(event.currentTarget.getBoundingClientRect())}
    />
  )
}

interface OptionsProps {
  children: ReactNode
  customStyles?: { optionsContainer?: CSSProperties }
  style?: CSSProperties
}

export function MenuOptions(props: OptionsProps) {
  const { trigger, close } = useMenu()
  return (
    trigger && (
      <Modal isDimmed={false} onRequestClose={close} onBackdropPress={close}>
        <Panel {...props} trigger={trigger} />
      </Modal>
    )
  )
}

const EDGE = 8

function Panel({ children, customStyles, style, trigger }: OptionsProps & { trigger: DOMRect }) {
  const panel = useRef<HTMLDivElement>(null)
  const [place, setPlace] = useState<CSSProperties>({ visibility: 'hidden' })

  useLayoutEffect(() => {
    const screen = panel.current?.offsetParent?.getBoundingClientRect()
    if (!panel.current || !screen) return
    const lowest = screen.height - panel.current.offsetHeight - EDGE
    setPlace({
      top: Math.max(EDGE, Math.min(trigger.bottom - screen.top, lowest)),
      right: Math.max(EDGE, screen.right - trigger.right),
    })
  }, [trigger])

  return (
    <div
      ref={panel}
      role="menu"
      className={styles.panel}
      style={{ ...style, ...customStyles?.optionsContainer, ...place }}
    >
      {children}
    </div>
  )
}

interface OptionProps {
  children: ReactNode
  onSelect?: () => void
  disabled?: boolean
  style?: CSSProperties
  testID?: string
}

export function MenuOption({ children, onSelect, disabled, style, testID }: OptionProps) {
  const { close } = useMenu()
  return (
    <button
      type="button"
      role="menuitem"
      className={styles.option}
      disabled={disabled}
      style={style}
      onClick={() => {
        close()
        onSelect?.()
      }}
      data-testid={testID}
    >
      {children}
    </button>
  )
}

export const MenuIcon = ({ source, style }: { source: ImageSource; style?: CSSProperties }) => (
  <Picture source={source} size={20} style={style} />
)
