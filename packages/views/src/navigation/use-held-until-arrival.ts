import { useState } from 'react'

/**
 * Between the click on another issue and its page there is a moment in which `live` speaks of the next issue already. Holds the value
 * of the open one until the route has arrived.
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
