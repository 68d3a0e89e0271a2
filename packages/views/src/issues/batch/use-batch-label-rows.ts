import { labelListOptions } from '@quorvel/core/labels/label-queries.ts'
import { useNameMatch } from '@quorvel/core/lib/pinyin.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Issue, WorkspaceLabel } from '@quorvel/core/types/issue.ts'
import { useQuery } from '@tanstack/react-query'
import { useMemo, useState } from 'react'
import type { SharedState } from '../../pickers/state-box.tsx'

export type LabelOperation = { add: string[] } | { remove: string[] } | { clear: true }

interface Pick {
  state: 'none' | 'all'
  isPending: boolean
}

export interface BatchLabelRows {
  /** The labels that match the search text. */
  visible: readonly WorkspaceLabel[]
  stateOf: (labelId: string) => SharedState
  countOf: (labelId: string) => number
  toggle: (labelId: string) => void
  /** The number of selected issues. */
  total: number
  anyLabeled: boolean
}

const noLabels: WorkspaceLabel[] = []

/**
 * Returns the labels, and whether all, some or none of the selected issues have them. A change is shown immediately. It is reverted if the
 * request fails.
 */
export function useBatchLabelRows(
  issues: readonly Issue[],
  query: string,
  /** Adds the label to all issues, or removes it. Resolves to whether that has worked. */
  onToggle: (labelId: string, isAdded: boolean) => Promise<boolean>,
): BatchLabelRows {
  const { data: labels = noLabels } = useQuery(labelListOptions(useWorkspaceId(), 'issue'))
  const nameMatches = useNameMatch()
  const counts = useMemo(() => {
    const byLabel = new Map<string, number>()
    for (const issue of issues) for (const { id } of issue.labels ?? []) byLabel.set(id, (byLabel.get(id) ?? 0) + 1)
    return byLabel
  }, [issues])
  const [held, setHeld] = useState<{ issues: readonly Issue[]; picks: ReadonlyMap<string, Pick> }>({
    issues,
    picks: new Map(),
  })
  if (held.issues !== issues) setHeld({ issues, picks: new Map() })
  const picks = held.issues === issues ? held.picks : new Map<string, Pick>()

  const stateOf = (id: string): SharedState => {
    const pick = picks.get(id)
    if (pick) return pick.state
    const count = counts.get(id) ?? 0
    return count === 0 ? 'none' : count === issues.length ? 'all' : 'some'
  }
  /** Updates a pending change after its request has ended. Does nothing if the user has changed the label again since. */
  const settle = (id: string, pick: Pick, isApplied: boolean) =>
    setHeld((current) => {
      if (current.picks.get(id) !== pick) return current
      const next = new Map(current.picks)
      if (isApplied) next.set(id, { ...pick, isPending: false })
      else next.delete(id)
      return { ...current, picks: next }
    })

  return {
    visible: useMemo(() => labels.filter(({ name }) => nameMatches(name, query)), [labels, nameMatches, query]),
    stateOf,
    countOf(id) {
      const pick = picks.get(id)
      if (pick) return pick.state === 'all' ? issues.length : 0
      return counts.get(id) ?? 0
    },
    toggle(id) {
      if (picks.get(id)?.isPending) return
      const removes = stateOf(id) === 'all'
      const pick: Pick = { state: removes ? 'none' : 'all', isPending: true }
      setHeld((current) => ({ ...current, picks: new Map(current.picks).set(id, pick) }))
      onToggle(id, !removes).then(
        (isApplied) => settle(id, pick, isApplied),
        () => settle(id, pick, false),
      )
    },
    total: issues.length,
    anyLabeled: counts.size > 0,
  }
}
