import { normalizeStatusPatch } from '@quorvel/core/issues/status-category.ts'
import { omit } from '@quorvel/core/lib/omit.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { toast } from 'sonner'
import type { ColumnMap, IssueMap } from '../grouping/board-group.ts'
import type { MoveIssue, MoveUpdates } from './move-updates.ts'
import { planDrop, previewDrag, type DropPlan, type DropPolicy, type PropertyWrite } from './plan-drop.ts'
import type { DragHandlers } from './drag-kit.ts'
import { useDragSettle } from './use-drag-settle.ts'

interface CardDragOptions {
  /** As the cache has them. Both are made anew only when something in them changes. */
  columns: ColumnMap
  issues: IssueMap
  policy: DropPolicy
  onMoveIssue: MoveIssue | undefined
  /** A drop that the issue's workflow refuses, or wants to be asked about. The card is back where it was. */
  onStopped?: (plan: Extract<DropPlan, { kind: 'blocked' | 'handoff' }>) => void
  /** Follows a move into a column of a custom property. */
  onProperty?: (issueId: string, property: PropertyWrite) => void
}

export interface CardDrag {
  /** What the view draws: the cache's arrangement, or the person's own until their move has settled. */
  columns: ColumnMap
  issues: IssueMap
  /** For the `DragArea`. */
  handlers: DragHandlers
  /** For a move that was asked about first. */
  send: (issue: Issue, updates: MoveUpdates) => void
}

/** The way of a card from its press to the settled move, the same in every view that can be dragged. */
export function useCardDrag({
  columns: cachedColumns,
  issues: cachedIssues,
  policy,
  onMoveIssue,
  onStopped,
  onProperty,
}: CardDragOptions): CardDrag {
  const { t } = useT('issues')
  const { columns, setColumns, columnsRef, isDraggingRef, isSettlingRef, settleVersion, beginSettle } = useDragSettle(
    () => cachedColumns,
  )
  const [issues, setIssues] = useState(cachedIssues)
  const atRest = useRef(columns)

  const followCache = useEffectEvent((next: ColumnMap, all: typeof cachedIssues, _settled: number) => {
    if (isDraggingRef.current || isSettlingRef.current) return
    setColumns(next)
    setIssues(all)
  })
  useLayoutEffect(
    () => followCache(cachedColumns, cachedIssues, settleVersion),
    [cachedColumns, cachedIssues, settleVersion],
  )

  const putBack = () => {
    // An earlier move may still be on its way: then the cache is not to be shown yet.
    setColumns(isSettlingRef.current ? atRest.current : cachedColumns)
    if (!isSettlingRef.current) setIssues(cachedIssues)
  }
  const arrangement = () => ({ atRest: atRest.current, columns: columnsRef.current, issues })

  const send = (issue: Issue, updates: MoveUpdates) => {
    const patch = normalizeStatusPatch(omit(updates, ['before_id', 'after_id', 'stop_previous_assignee_runs']))
    // The next drag may begin before the cache is shown again, and must know what this one has changed.
    const moved = { ...issue, ...patch }
    setIssues((held) => ({ get: (id) => (id === issue.id ? moved : held.get(id)) }))
    onMoveIssue?.(issue.id, updates, beginSettle())
  }

  const handlers: DragHandlers = {
    onStart() {
      isDraggingRef.current = true
      atRest.current = columnsRef.current
    },
    onOver(issueId, over) {
      const next = previewDrag(arrangement(), { issueId, over }, policy)
      if (next) setColumns(next)
    },
    onEnd(issueId, over) {
      isDraggingRef.current = false
      const plan = planDrop(arrangement(), { issueId, over }, policy)
      if (plan.kind === 'move') {
        setColumns(plan.columns)
        send(plan.issue, { ...plan.patch, ...plan.anchors })
        if (plan.property) onProperty?.(issueId, plan.property)
        return 'glide'
      }
      putBack()
      if (plan.kind === 'stop') return 'glide'
      if (plan.kind === 'hint')
        // One at a time, from whichever view.
        toast.info(
          t(($) => $.board.manual_reorder_hint),
          { id: 'issue-manual-reorder-hint' },
        )
      else if (plan.kind !== 'reset') onStopped?.(plan)
      return 'vanish'
    },
    onCancel() {
      isDraggingRef.current = false
      putBack()
    },
  }
  return { columns, issues, handlers, send }
}
