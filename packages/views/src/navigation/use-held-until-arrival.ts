import { useState } from 'react'

/**
 * After a click on another issue, `live` already describes the next issue while the current page is still visible. Returns the current
 * issue's value until the navigation has finished.
 */
export function useHeldUntilArrival<Value>(
  openIssueId: string | null | undefined,
  live: Value,
  namesNext: boolean,
): { value: Value; movingOn: boolean } {
  const [settled, setSettled] = useState({ issueId: openIssueId, value: live })
  const isStillOpen = settled.issueId === openIssueId
  const isSettled = Object.is(settled.value, live)
  const movingOn = isStillOpen && !isSettled && namesNext
  if (!movingOn && !(isStillOpen && isSettled)) setSettled({ issueId: openIssueId, value: live })
  return { value: movingOn ? settled.value : live, movingOn }
}
