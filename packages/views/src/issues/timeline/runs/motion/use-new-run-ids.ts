import type { AgentTask } from '@quorvel/core/types/task.ts'
import { useEffect, useRef, useState } from 'react'

const none: ReadonlySet<string> = new Set()

/**
 * The runs that started while the issue was open. They are reported one render after their row was mounted, and this change is what
 * `useRunCommentMotion` animates: history and restored pages never move.
 */
export function useNewRunIds(issueId: string, tasks: readonly AgentTask[] | undefined): ReadonlySet<string> {
  const known = useRef<{ issueId: string; ids: Set<string> }>(undefined)
  const [arrivals, setArrivals] = useState({ issueId, ids: none })
  useEffect(() => {
    if (!tasks) return
    const held = known.current
    if (held?.issueId !== issueId) {
      known.current = { issueId, ids: new Set(tasks.map(({ id }) => id)) }
      return
    }
    const added = tasks.flatMap(({ id }) => (held.ids.has(id) ? [] : id))
    if (added.length === 0) return
    for (const id of added) held.ids.add(id)
    setArrivals((before) => ({
      issueId,
      ids: new Set([...(before.issueId === issueId ? before.ids : none), ...added]),
    }))
  }, [issueId, tasks])
  return arrivals.issueId === issueId ? arrivals.ids : none
}
