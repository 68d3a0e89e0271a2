import { createContext, use, useLayoutEffect, useState, type ReactNode } from 'react'
import { createStore, useStore, type StoreApi } from 'zustand'

type OpenPickers = StoreApi<{ count: number }>

const createOpenPickers = (): OpenPickers => createStore(() => ({ count: 0 }))

const OpenPickersContext = createContext(createOpenPickers())

/** Surrounds a list whose rows must keep their order while a picker of one of them is open. */
export function OpenPickersProvider({ children }: { children: ReactNode }) {
  const [pickers] = useState(createOpenPickers)
  return <OpenPickersContext value={pickers}>{children}</OpenPickersContext>
}

export const useHasOpenPicker = (): boolean => useStore(use(OpenPickersContext), ({ count }) => count > 0)

/** Tells the list around a picker whether the picker is open. */
export function useReportOpenPicker(isOpen: boolean): void {
  const pickers = use(OpenPickersContext)
  useLayoutEffect(() => {
    if (!isOpen) return undefined
    const add = (change: number) => pickers.setState(({ count }) => ({ count: count + change }))
    add(1)
    return () => add(-1)
  }, [pickers, isOpen])
}
