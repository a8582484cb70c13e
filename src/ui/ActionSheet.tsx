/*
 * Keeps one bottom sheet for everything beneath the provider, which descendants open through the
 * hook. A call puts the title, the actions and the callback into state and opens the sheet; a
 * press on an action hands its id to that callback and then closes the sheet. A second call while
 * the sheet is open replaces the title and the callback of the first.
 */
import { createContext, type ReactNode, use, useMemo, useState } from 'react'
import styles from './ActionSheet.module.css'
import { CustomBottomSheet } from './CustomBottomSheet'
import { CustomButton } from './CustomButton'

interface SheetAction {
  id: number
  title: string
}

interface ActionSheetValue {
  /** Asks the user to pick an action; closing the sheet calls nothing. */
  showActionSheet(
    options: { title: string; actions?: SheetAction[] },
    callback: (id: number) => void,
  ): void
}

const ActionSheetContext = createContext<ActionSheetValue | null>(null)

export function useActionSheet(): ActionSheetValue {
  const value = use(ActionSheetContext)
  if (!value) throw new Error('useMyContext must be used within a ActionSheetContext')
  return value
}

export function ActionSheet({ children }: { children: ReactNode }) {
  const [isOpen, setOpen] = useState(false)
  const [actions, setActions] = useState<SheetAction[]>([])
  const [request, setRequest] = useState<{ title?: string; choose?: (id: number) => void }>({})
  // The function touches nothing but state setters, which React keeps stable, so no dependencies
  // are needed. Users of the context do not render again when the sheet opens or closes.
  const value = useMemo<ActionSheetValue>(
    () => ({
      showActionSheet(options, choose) {
        // A call without `actions` shows those of the last call that had some.
        if (options.actions) setActions(options.actions)
        setRequest({ title: options.title, choose })
        setOpen(true)
      },
    }),
    [],
  )
  return (
    <ActionSheetContext value={value}>
      {children}
      <CustomBottomSheet
        visible={isOpen}
        onClose={() => setOpen(false)}
        headerTitle={request.title}
      >
        <div className={styles.actions}>
          {actions.map(({ id, title }) => (
            <CustomButton
              key={id}
              title={title}
              onPress={() => {
                request.choose?.(id)
                setOpen(false)
              }}
            />
          ))}
        </div>
      </CustomBottomSheet>
    </ActionSheetContext>
  )
}
