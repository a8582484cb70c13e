import { useRef, useState } from 'react'

/** The fiber of a result whose values stand above the graph of all. */
export function useChosenFiber(count: number) {
  const [chosen, choose] = useState(0)
  // The result of another cable may have fewer.
  if (chosen > 0 && chosen >= count) choose(0)
  const view = useRef<HTMLElement>(null)
  return {
    chosen,
    choose,
    /** Shows its values, from which the user may have scrolled away. */
    chooseInGraph: (fiber: number) => {
      choose(fiber)
      view.current?.scrollIntoView({ behavior: 'smooth', block: 'start' })
    },
    /** Belongs to what holds both. */
    view,
  }
}
