import { type ReactNode, useState } from 'react'
import { ExpandCollapseButton } from '../../ui/ExpandCollapseButton'
import { Modal } from '../../ui/Modal'
import styles from './GraphFrame.module.css'

interface GraphFrameProps {
  title: string
  /** Takes the place of the title where the graph does not fill the screen, and stands below it there. */
  controls?: ReactNode
  children: ReactNode
}

/** A graph below the values of a result, which can fill the screen. */
export function GraphFrame({ title, controls, children }: GraphFrameProps) {
  const [isExpanded, setExpanded] = useState(false)
  return (
    <section className={styles.graph}>
      <header className={styles.header}>
        {controls ?? <h3>{title}</h3>}
        <ExpandCollapseButton onPress={() => setExpanded(true)} />
      </header>
      {children}
      {isExpanded && (
        <Modal label={title} animation="slide" onRequestClose={() => setExpanded(false)}>
          <section className={styles.full}>
            <header className={styles.header}>
              <h3>{title}</h3>
              <ExpandCollapseButton isExpanded onPress={() => setExpanded(false)} />
            </header>
            {controls}
            <div className={styles.scrolling}>{children}</div>
          </section>
        </Modal>
      )}
    </section>
  )
}
