/*
 * Bundles what a user can do with one issue into a single object. Changes of fields pass through
 * `confirmOrWrite` and then `update`, which prefers the surrounding surface's own way of saving
 * over a direct write. Other actions open dialogs through the modal store, navigate, copy links or
 * change pins. Hooks run even when there is no issue, so each action checks for one itself when it
 * is called.
 */
import type { IssueUpdate } from '@quorvel/core/api/endpoints/issues.ts'
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { REMOVE_PARENT } from '@quorvel/core/issues/mutations/update-issue.ts'
import { issueRouteRef } from '@quorvel/core/issues/refs/issue-ref.ts'
import { subIssueCreateDefaults } from '@quorvel/core/issues/sub-issue-defaults.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { pinListOptions, useCreatePin, useDeletePin } from '@quorvel/core/pins/pin-data.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useQuery } from '@tanstack/react-query'
import { toast } from 'sonner'
import { useModalStore } from '../../modals/modal-store.ts'
import type { ModalId } from '../../modals/modals.ts'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import { type IssueWriteOptions, useIssueSurfaceActionsOptional } from '../surface/context/surface-actions.tsx'
import { confirmOrWrite } from './confirm-or-write.ts'
import { useCopyIssueLinks } from './use-copy-issue-links.ts'
import { useRunRules } from './use-run-rules.ts'
import { useWriteIssue } from './use-write-issue.ts'

/**
 * The fields that the actions need. An issue without an identifier is accepted too.
 */
export type ActionIssue = Pick<
  Issue,
  'id' | 'title' | 'project_id' | 'assignee_type' | 'assignee_id' | 'status' | 'status_category'
> & { identifier?: string }

/** For pages that show the issue itself: what to do after it was deleted. */
export interface IssueDeleteOptions {
  /** The page to open if there is no previous page to return to. */
  onDeletedFallbackPath?: string
  /** Called instead of leaving the page. */
  onDeleted?: () => void
}

export interface IssueActions {
  isPinned: boolean
  /** Changes fields of the issue. If that would start an agent, asks for confirmation first. The callbacks are not called then. */
  updateField: (updates: IssueUpdate, options?: Pick<IssueWriteOptions, 'onSuccess' | 'onError' | 'onSettled'>) => void
  openInNewTab: () => void
  /** Undefined if issues can't be opened in separate windows. */
  openInNewWindow?: () => void
  togglePin: () => void
  copyLink: () => void
  copyTitleAsLink: () => void
  copyCommentLink: (commentId: string) => void
  openCreateSubIssue: () => void
  openRename: () => void
  openSetParent: () => void
  removeParent: () => void
  openAddChild: () => void
  openMarkDuplicate: () => void
  openAddBlocker: () => void
  openAddBlocking: () => void
  openDeleteConfirm: (options?: IssueDeleteOptions) => void
}

/**
 * Returns all actions for one issue. Used by menus, pages and commands. If `issue` is null, the actions do nothing. The hook subscribes to
 * the pins and the statuses, so use it once per list and not in each row.
 */
export function useIssueActions(issue: ActionIssue | null): IssueActions {
  const { t } = useT('issues')
  const ws = useWorkspaceId()
  const userId = useAuthStore((state) => state.user?.id) ?? ''
  const { data: isPinned = false } = useQuery({
    ...pinListOptions(ws, userId),
    // Compares the type as well as the id, so a pinned item of another type with the same id
    // doesn't count.
    select: (pins) => pins.some(({ item_type, item_id }) => item_type === 'issue' && item_id === issue?.id),
  })
  const createPin = useCreatePin()
  const deletePin = useDeletePin()
  const rules = useRunRules()
  const write = useWriteIssue()
  // Undefined outside of a surface, in which case `update` writes by itself.
  const surfaceUpdate = useIssueSurfaceActionsOptional()?.updateIssue
  const { openInNewTab, openIssueInNewWindow } = useNavigationActions()
  // Hooks can't be skipped, so the path and the links are built even without an issue. The actions
  // then never use them.
  const routeRef = issue ? issueRouteRef(issue) : ''
  const path = useWorkspacePaths().issueDetail(routeRef)
  const links = useCopyIssueLinks(routeRef)

  // Leaves out missing parts, so no stray space remains: "QRV-12 Cut [draft]" with an identifier,
  // "Cut [draft]" without.
  const label = [issue?.identifier, issue?.title].filter(Boolean).join(' ')
  // Saves without asking. `updateField` gets here only after `confirmOrWrite` has let the change
  // through.
  const update = (updates: IssueUpdate, options: IssueWriteOptions) => {
    if (!issue) return
    // The options come last, so a caller's own error message replaces the general one.
    const all = { errorMessage: t(($) => $.detail.update_failed), ...options }
    if (surfaceUpdate) surfaceUpdate(issue.id, updates, all)
    else void write({ ...updates, id: issue.id }, all)
  }
  // Returns an action that opens a dialog for the issue. `more` adds data besides the id. The
  // store is read at the time of the call, so the hook doesn't render again when dialogs open or
  // close.
  const opens = (modal: ModalId, more?: (issue: ActionIssue) => object) => () => {
    if (issue) useModalStore.getState().open(modal, { issueId: issue.id, ...more?.(issue) })
  }

  return {
    isPinned: issue !== null && isPinned,
    updateField(updates, options = {}) {
      // The options travel only with this callback. If the dialog about agents opens, it saves the
      // change without the callback, so they go unused.
      if (issue) confirmOrWrite([issue], updates, rules, (confirmed) => update(confirmed, options))
    },
    openInNewTab() {
      // Does nothing if the navigation can't open tabs.
      if (issue) openInNewTab?.(path, issue.identifier, { activate: true })
    },
    ...(openIssueInNewWindow && {
      openInNewWindow() {
        if (issue) openIssueInNewWindow(path, label)
      },
    }),
    // Decides by the pin state of the last render. Two calls on the same returned object therefore
    // request the same thing twice instead of undoing each other.
    togglePin() {
      if (!issue) return
      if (isPinned) deletePin.mutate({ itemType: 'issue', itemId: issue.id })
      else createPin.mutate({ item_type: 'issue', item_id: issue.id })
    },
    copyLink() {
      if (issue) links.copyLink()
    },
    copyTitleAsLink() {
      if (issue) links.copyTitleAsLink(label)
    },
    copyCommentLink(commentId) {
      if (issue) links.copyCommentLink(commentId)
    },
    openCreateSubIssue() {
      // This dialog takes the defaults of the new issue, such as its parent and project, rather
      // than an `issueId`, so `opens` doesn't fit.
      if (issue) useModalStore.getState().open('create-issue', subIssueCreateDefaults(issue))
    },
    openRename: opens('issue-rename', ({ identifier, title }) => ({ identifier, title })),
    openSetParent: opens('issue-set-parent'),
    // Skips `confirmOrWrite`, since clearing the parent touches neither status nor assignee and so
    // can't start an agent.
    removeParent: () =>
      update(REMOVE_PARENT, { onSuccess: () => toast.success(t(($) => $.actions.remove_parent_issue_success)) }),
    openAddChild: opens('issue-add-child'),
    openMarkDuplicate: opens('issue-mark-duplicate'),
    openAddBlocker: opens('issue-add-blocker'),
    openAddBlocking: opens('issue-add-blocking'),
    // The options are known only at the time of the call, so the action is created and called at
    // once. Missing options add nothing to the data.
    openDeleteConfirm: (options) => opens('issue-delete-confirm', () => ({ ...options }))(),
  }
}
