import { IMAGE_CONSTANT } from '../../../ui/images'
import { Picture } from '../../../ui/Picture'
import { Spinner } from '../../../ui/Spinner'
import styles from './Badge.module.css'

interface BadgeProps {
  kind: 'done' | 'failed' | 'busy' | 'plain'
  children: string
  testID?: string
}

/** How far one thing is, with a sign for people who cannot tell colours apart. */
export const Badge = ({ kind, children, testID }: BadgeProps) => (
  <span className={styles[kind]} data-testid={testID}>
    {kind === 'busy' && <Spinner size={14} />}
    {kind === 'done' && <Picture source={IMAGE_CONSTANT.Pass_Circle} size={14} />}
    {kind === 'failed' && <Picture source={IMAGE_CONSTANT.Fail_Circle} size={14} />}
    {children}
  </span>
)
