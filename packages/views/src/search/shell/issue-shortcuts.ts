import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useActiveQuickActions } from '@quorvel/core/quick-actions/quick-action-data.ts'
import type { ShortcutActionId } from '@quorvel/core/shortcuts/shortcut-actions.ts'
import { shortcutMatchesEvent } from '@quorvel/core/shortcuts/shortcut-event.ts'
import { getShortcut } from '@quorvel/core/shortcuts/shortcut-store.ts'
import { isPageShortcutEvent } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { useCurrentMember } from '@quorvel/core/workspace/members.ts'
import { useEffect, useEffectEvent } from 'react'
import { composerFocusFor } from '../../issues/timeline/composer/composer-focus.ts'
import { useModalStore } from '../../modals/modal-store.ts'
import { selectCommandBarContexts, useCommandBarContexts, useCommandBarContextStore } from '../command-bar-context.ts'
import { type IssueTarget, issueTargetFromContexts } from '../commands/issue-target.ts'
import { openPalettePage } from '../search-store.ts'
import { type IssueFieldPage, stripEllipsis } from './palette-types.ts'

/** The page that each key opens, and the command after which the page is called. */
export const PICKER_PAGES = {
  setIssueStatus: { page: 'issue-status', label: 'change_status' },
  assignIssue: { page: 'issue-assignee', label: 'assign_to' },
  setIssuePriority: { page: 'issue-priority', label: 'set_priority' },
  setIssueLabels: { page: 'issue-labels', label: 'add_label' },
  setIssueDueDate: { page: 'issue-due-date', label: 'set_due_date' },
  moveIssueToProject: { page: 'issue-project', label: 'move_to_project' },
} as const satisfies Partial<Record<ShortcutActionId, { page: IssueFieldPage; label: string }>>

type PickerVerb = keyof typeof PICKER_PAGES
const ISSUE_VERBS = [...(Object.keys(PICKER_PAGES) as PickerVerb[]), 'runIssueQuickAction', 'replyToIssue'] as const

/** Single keys for the issue that is open, selected or under a list's cursor. Renders nothing. */
export function IssueShortcuts(): null {
  const { t } = useT('search')
  const ws = useWorkspaceId()
  const { role } = useCurrentMember(ws)
  const isEditor = role !== null && role !== 'guest'
  const hasSingleTarget = issueTargetFromContexts(useCommandBarContexts())?.kind === 'single'
  const { actions: quickActions } = useActiveQuickActions(isEditor && hasSingleTarget ? ws : '')

  /** Undefined when the key means nothing here, and so belongs to somebody else. */
  const actionOf = (verb: (typeof ISSUE_VERBS)[number], target: IssueTarget): (() => void) | undefined => {
    const issue = target.kind === 'single' ? target.issue : null
    if (verb === 'replyToIssue') return issue ? composerFocusFor(issue.id) : undefined
    if (!isEditor) return undefined
    const subject =
      target.kind === 'single'
        ? target.issue.identifier
        : t(($) => $.context.selected_issues, { count: target.issues.length })
    if (verb === 'runIssueQuickAction') {
      if (!issue || quickActions.length === 0) return undefined
      const crumbs = [subject, stripEllipsis(t(($) => $.issue.run_quick_action))]
      return () => openPalettePage({ page: { type: 'issue-quick-action', issue }, crumbs })
    }
    const { page, label } = PICKER_PAGES[verb]
    const crumbs = [subject, stripEllipsis(t(($) => $.issue[label]))]
    return () => openPalettePage({ page: { type: page, target }, crumbs })
  }

  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    if (!isPageShortcutEvent(event) || useModalStore.getState().modal !== null) return
    const verb = ISSUE_VERBS.find((id) => shortcutMatchesEvent(getShortcut(id), event))
    // As it is now: the page may have moved on since the last render.
    const target = verb && issueTargetFromContexts(selectCommandBarContexts(useCommandBarContextStore.getState()))
    const action = target && actionOf(verb, target)
    if (!action) return
    event.preventDefault()
    action()
  })
  useEffect(() => {
    const listen = (event: KeyboardEvent) => onKeyDown(event)
    // After everybody at the document, whose keys come first.
    window.addEventListener('keydown', listen)
    return () => window.removeEventListener('keydown', listen)
  }, [])
  return null
}
