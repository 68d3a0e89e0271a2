import { createContext, use, useEffect, useState } from 'react'

const LONG_REQUEST_MS = 5000

/**
 * Whether a dialog that is busy must stay open. If the server doesn't respond, the dialog can be closed after a while,
 * because it covers the window.
 */
export function useBlocksClosing(isBusy: boolean): boolean {
  const [isLong, setLong] = useState(false)
  useEffect(() => {
    if (!isBusy) return undefined
    const timer = setTimeout(() => setLong(true), LONG_REQUEST_MS)
    return () => {
      clearTimeout(timer)
      setLong(false)
    }
  }, [isBusy])
  return isBusy && !isLong
}

export const ReportBusyContext = createContext<((isBusy: boolean) => void) | undefined>(undefined)

/** For a form in a dialog that must stay open while the form is being saved. */
export function useIsBusy(isBusy: boolean): void {
  const report = use(ReportBusyContext)
  useEffect(() => {
    report?.(isBusy)
    return () => report?.(false)
  }, [report, isBusy])
}
