import type { CSSProperties, ReactNode } from 'react'
import { useAppSelector } from '../core/store'
import styles from './CustomScreen.module.css'
import { classNames } from './classNames'

/** The background of a screen; it glows while the testers are simulated. */
export function GradientBackground({ children }: { children?: ReactNode }) {
  const isDemo = useAppSelector(state => state.DemoModeInfo.demoMode)
  return <div className={classNames(styles.background, isDemo && styles.demo)}>{children}</div>
}

interface CustomScreenProps {
  children?: ReactNode
  /** Keeps the content clear of the system's bars and shows the background. */
  isSafe?: boolean
  customStyle?: CSSProperties
}

/** The frame of a screen. Its content is a column. */
export function CustomScreen({ children, isSafe, customStyle }: CustomScreenProps) {
  const frame = (
    <div className={classNames(styles.frame, isSafe && styles.safe)} style={customStyle}>
      {children}
    </div>
  )
  return isSafe ? <GradientBackground>{frame}</GradientBackground> : frame
}
