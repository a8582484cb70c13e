import type { ReactNode } from 'react'
import { IMAGE_CONSTANT } from '../ui/images'
import { Picture } from '../ui/Picture'
import styles from './LogoPage.module.css'

interface LogoPageProps {
  name: string
  detail?: string
  testID: string
  children?: ReactNode
}

/** What is seen while the app gets ready. */
export const LogoPage = ({ name, detail, testID, children }: LogoPageProps) => (
  <main className={styles.page} data-testid={testID}>
    <Picture source={IMAGE_CONSTANT.NewLogo} className={styles.logo} />
    <footer className={styles.footer}>
      <strong className={styles.name}>{name}</strong>
      {detail && <span>{detail}</span>}
    </footer>
    {children}
  </main>
)
