import { wasLastInputKey } from '@quorvel/ui/lib/last-input.ts'
import { createContext, use, useEffect, useLayoutEffect, useState, type ReactNode } from 'react'
import { createStore, useStore, type StoreApi } from 'zustand'

/** The number of pickers and fields that are open in the rows. */
type Holds = StoreApi<{ count: number }>

const createHolds = (): Holds => createStore(() => ({ count: 0 }))

const HoldsContext = createContext(createHolds())
/**
 * Tells whether the context menu or the toolbar for selected rows is in use. They need a context of their own, because they
 * are rendered outside of the list and its `HoldsContext`.
 */
const MenuHoldsContext = createContext(createHolds())

/** Surrounds a list whose rows must stay in their group while a value of one of them is being edited. */
export function HeldRowsProvider({ children }: { children: ReactNode }) {
  const [holds] = useState(createHolds)
  return <HoldsContext value={holds}>{children}</HoldsContext>
}

/**
 * Lets a list know when its context menu or the toolbar for selected rows is in use, so that the rows don't move meanwhile.
 * Must contain the list and both of them.
 */
export function RowMenusProvider({ children }: { children: ReactNode }) {
  const [holds] = useState(createHolds)
  return <MenuHoldsContext value={holds}>{children}</MenuHoldsContext>
}

const isAnyOpen = ({ count }: { count: number }) => count > 0

/** Whether the rows must stay where they are, even if a change moves them to another group or out of the list. */
export const useAreRowsHeld = (): boolean => useStore(use(HoldsContext), isAnyOpen)

const POINTER_REST_MS = 5000

/**
 * Like `useAreRowsHeld`, but also while the rows' context menu or a menu of their toolbar is open. After a press has opened
 * a picker or menu, the rows wait until the pointer rests or is used for something else. Somebody who changes two fields of
 * a row presses twice in the same place, and must reach the same issue.
 */
export function useAreRowsInUse(): boolean {
  const isMenuOpen = useStore(use(MenuHoldsContext), isAnyOpen)
  const areHeld = useAreRowsHeld() || isMenuOpen
  const [isWaiting, setWaiting] = useState(false)
  useEffect(() => {
    if (areHeld) setWaiting(!wasLastInputKey())
    if (areHeld || !isWaiting) return undefined
    let timer: ReturnType<typeof setTimeout>
    const endAfter = (delay: number) => {
      clearTimeout(timer)
      timer = setTimeout(setWaiting, delay, false)
    }
    endAfter(POINTER_REST_MS)
    const listeners = new AbortController()
    const options = { capture: true, passive: true, signal: listeners.signal }
    addEventListener('pointermove', () => endAfter(POINTER_REST_MS), options)
    // A press that opens the next picker holds the rows again before this ends.
    for (const type of ['click', 'wheel', 'keydown']) addEventListener(type, () => endAfter(0), options)
    return () => {
      clearTimeout(timer)
      listeners.abort()
    }
  }, [areHeld, isWaiting])
  return areHeld || isWaiting
}

/**
 * Makes the rows around a picker or field stay where they are while it is open. `isRowMenu` is for context menus and
 * toolbars, which are mounted outside of their rows.
 */
export function useHoldRows(isOpen: boolean, { isRowMenu = false } = {}): void {
  const holds = use(isRowMenu ? MenuHoldsContext : HoldsContext)
  useLayoutEffect(() => {
    if (!isOpen) return undefined
    const add = (change: number) => holds.setState(({ count }) => ({ count: count + change }))
    add(1)
    return () => add(-1)
  }, [holds, isOpen])
}
