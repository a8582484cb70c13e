import { createContext } from 'react'

/** What the done key of the phone's keyboard does on this screen, besides closing it. */
export const DoneKey = createContext<(() => void) | undefined>(undefined)
