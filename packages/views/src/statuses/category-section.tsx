/*
 * Shows the statuses of one category as a sortable list and saves a new order when the user drags
 * a row or uses its menu. Both ways end in the same function, which shows the new order at once,
 * sends the active statuses to the server and returns to the saved order on failure. Adding,
 * editing, archiving and inspecting are left to the parent through callbacks.
 */
import { useReorderIssueStatuses } from '@quorvel/core/issue-statuses/status-mutations.ts'
import { compareIssueStatusEntries } from '@quorvel/core/issue-statuses/status-order.ts'
import { useIssueStatuses } from '@quorvel/core/issue-statuses/use-issue-statuses.ts'
import { normalizeIssueStatusCategory } from '@quorvel/core/issues/status-category.ts'
import { movedTo } from '@quorvel/core/lib/item-order.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { IssueStatus, IssueStatusCategory } from '@quorvel/core/types/issue.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { useSortByDrag } from '@quorvel/ui/drag/use-sort-by-drag.ts'
import { Plus } from 'lucide-react'
import { useMemo, useState } from 'react'
import { useFailureToast } from '../platform/use-failure-toast.ts'
import { StatusRow } from './status-row.tsx'

interface CategorySectionProps {
  category: IssueStatusCategory
  showsArchived: boolean
  canManage: boolean
  workflowUsage: ((statusKey: string) => number) | undefined
  onAdd: () => void
  onEdit: (status: IssueStatus) => void
  onArchive: (status: IssueStatus) => void
  onInspect: (status: IssueStatus) => void
}

/**
 * A missing, null or empty archived_at counts as active.
 */
const isActive = ({ archived_at }: IssueStatus) => !archived_at

/** Lists the statuses of one category in their order, which the user can change by dragging. */
export function CategorySection({
  category,
  showsArchived,
  canManage,
  workflowUsage,
  onAdd,
  ...rowActions
}: CategorySectionProps) {
  const { t } = useT('settings')
  const showFailure = useFailureToast()
  const { statuses } = useIssueStatuses(useWorkspaceId())
  const { mutateAsync: reorder } = useReorderIssueStatuses()
  // The memo is required, because the order state below compares this array by identity. A new
  // array in each render would set the state again and again until React stops with an error.
  const saved = useMemo(
    () =>
      statuses
        .filter((entry) => normalizeIssueStatusCategory(entry.category) === category)
        .filter((entry) => showsArchived || isActive(entry))
        .toSorted(compareIssueStatusEntries),
    [statuses, category, showsArchived],
  )
  // The new order is shown immediately. It is discarded if saving fails or the saved order changes.
  const [order, setOrder] = useState({ of: saved, entries: saved })
  const [isSaving, setIsSaving] = useState(false)
  // Setting state during render makes React render again before anything is shown. The next line
  // covers the rest of this pass, in which order still has the old value.
  if (order.of !== saved) setOrder({ of: saved, entries: saved })
  const entries = order.of === saved ? order.entries : saved
  // Moves by menu count active statuses only. With A, an archived X and B, moving B up targets A,
  // not X.
  const active = entries.filter(isActive)

  // Does nothing while an earlier move is being saved, so this section has at most one request
  // running.
  const move = (id: string, over: string | undefined) => {
    if (!canManage || isSaving || over === undefined) return
    const next = movedTo(entries, id, over, (entry) => entry.id)
    if (!next) return
    // The new entries are tied to the current saved array. Otherwise the check during render would
    // drop them at once.
    setOrder({ of: saved, entries: next })
    setIsSaving(true)
    // Archived statuses are left out of the request even while they are shown.
    void reorder({ category, ordered: next.filter(isActive) })
      .catch((error: unknown) => {
        // If the saved order has changed since the move, this array is outdated, and the check
        // during render replaces it.
        setOrder({ of: saved, entries: saved })
        showFailure(
          error,
          t(($) => $.issue_statuses.reorder_failed),
        )
      })
      .finally(() => setIsSaving(false))
  }
  const sort = useSortByDrag('vertical', move)
  const label = t(($) => $.issue_statuses.category_labels[category])
  const addLabel = t(($) => $.issue_statuses.add)
  return (
    <section aria-label={label} aria-busy={isSaving}>
      <header className="flex h-9 items-center justify-between bg-muted/40 pr-2 pl-4">
        <h3 className="text-caption font-medium text-muted-foreground">{label}</h3>
        {canManage && (
          <IconButton size="icon-xs" label={addLabel} aria-label={`${addLabel}: ${label}`} onClick={onAdd}>
            <Plus />
          </IconButton>
        )}
      </header>
      <ul {...sort}>
        {entries.map((status) => {
          // Is -1 for an archived status, which therefore gets neither a drag handle nor a move
          // action.
          const at = active.indexOf(status)
          return (
            <StatusRow
              key={status.id}
              status={status}
              category={category}
              canManage={canManage}
              canSort={canManage && active.length > 1 && at >= 0}
              isSorting={isSaving}
              workflowUsage={workflowUsage}
              onMoveUp={at > 0 && !isSaving ? () => move(status.id, active[at - 1]?.id) : undefined}
              onMoveDown={
                at >= 0 && at < active.length - 1 && !isSaving ? () => move(status.id, active[at + 1]?.id) : undefined
              }
              {...rowActions}
            />
          )
        })}
      </ul>
    </section>
  )
}
