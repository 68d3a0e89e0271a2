import { useEffect } from 'react'
import { useLatest } from '../lib/use-latest.ts'
import { registerPendingText } from './pending-text.ts'

/**
 * Calls `report` when the component unmounts and before the window closes or leaves its workspace, to save what was
 * typed last.
 */
export function useReportOnLeave(report: () => void): void {
  const latest = useLatest(report)
  useEffect(() => {
    const reportNow = () => latest.current()
    const unregister = registerPendingText(reportNow)
    return () => {
      unregister()
      reportNow()
    }
  }, [latest])
}
