import { createContext, use, useLayoutEffect, useState, type ReactNode } from 'react'
import { createStore, useStore, type StoreApi } from 'zustand'

/** The number of pickers and fields that are open in the rows. */
type Holds = StoreApi<{ count: number }>

const createHolds = (): Holds => createStore(() => ({ count: 0 }))

const HoldsContext = createContext(createHolds())

/** Surrounds a list whose rows must stay in their group while a value of one of them is being edited. */
export function HeldRowsProvider({ children }: { children: ReactNode }) {
  const [holds] = useState(createHolds)
  return <HoldsContext value={holds}>{children}</HoldsContext>
}

/** Whether the rows must stay where they are, even if a change moves them to another group or out of the list. */
export const useAreRowsHeld = (): boolean => useStore(use(HoldsContext), ({ count }) => count > 0)

/** Makes the rows around a picker or field stay where they are while it is open. */
export function useHoldRows(isOpen: boolean): void {
  const holds = use(HoldsContext)
  useLayoutEffect(() => {
    if (!isOpen) return undefined
    const add = (change: number) => holds.setState(({ count }) => ({ count: count + change }))
    add(1)
    return () => add(-1)
  }, [holds, isOpen])
}
