import { type KeyboardEvent, useId, useState } from 'react'

const steps: Record<string, number> = { ArrowUp: -1, ArrowDown: 1 }

/**
 * For options that lie too close to be hit one by one with a thumb, or are too many to be stops for
 * the keyboard: their list is one control, and the arrow keys go from one to the next.
 */
export function useListKeys(count: number, onPress: (index: number) => void) {
  const id = useId()
  const [active, setActive] = useState(0)
  const press = (event: KeyboardEvent) => {
    const step = steps[event.key]
    if (step) setActive(Math.min(count - 1, Math.max(0, active + step)))
    else if (event.key === 'Enter' || event.key === ' ') onPress(active)
    else return
    event.preventDefault()
  }
  return {
    active,
    list: {
      tabIndex: 0,
      'aria-activedescendant': `${id}${active}`,
      onKeyDown: press,
    },
    option: (index: number) => ({
      id: `${id}${index}`,
      onClick: () => {
        setActive(index)
        onPress(index)
      },
    }),
  } as const
}
