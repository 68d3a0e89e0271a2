import { useIsClosed } from '@quorvel/ui/hooks/use-on-closed.ts'
import { useState } from 'react'
import { useReportedChange } from './use-reported-change.ts'

/**
 * For a form or button that starts a change. Like `useReportedChange`, but ignores a second change while one is running.
 * `run` resolves to whether the form can now close. It can't if the change has failed or resolved to `false`, or if the
 * form was closed meanwhile. A late response must neither close the next dialog nor open a page.
 */
export function useSingleChange() {
  const report = useReportedChange()
  const isClosed = useIsClosed()
  const [isRunning, setRunning] = useState(false)
  const run = async (change: () => unknown, otherwise?: string): Promise<boolean> => {
    if (isRunning) return false
    setRunning(true)
    let result: unknown
    const isDone = await report(async () => {
      result = await change()
    }, otherwise)
    setRunning(false)
    return isDone && result !== false && !isClosed.current
  }
  return { isRunning, run }
}
