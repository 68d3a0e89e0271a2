import { wasLastInputKey } from '@quorvel/ui/lib/last-input.ts'
import { createContext, use, useEffect, useLayoutEffect, useState, type ReactNode } from 'react'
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

const POINTER_REST_MS = 5000

/**
 * Like `useAreRowsHeld`, but after a press has opened a picker, the rows also wait until the pointer rests or is used for
 * something else. Somebody who changes two fields of a row presses twice in the same place, and must reach the same issue.
 */
export function useAreRowsInUse(): boolean {
  const areHeld = useAreRowsHeld()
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
