/*
 * Turns key presses on the window into palette pages or into focus on an issue's reply composer. A
 * key goes through three steps: finding its verb, finding the target in the command bar contexts,
 * and asking `actionOf` for an action. If a step yields nothing, the event is left untouched.
 * Field and quick action verbs pass a page and its breadcrumb to `openPalettePage`, which opens
 * the palette through the search store.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useActiveQuickActions } from '@quorvel/core/quick-actions/quick-action-data.ts'
import { isPageShortcut } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { useCurrentMember } from '@quorvel/core/workspace/members.ts'
import { useEffect, useEffectEvent } from 'react'
import { composerFocusFor, focusComposerOnceMounted } from '../../issues/timeline/composer/composer-focus.ts'
import { selectCommandBarContexts, useCommandBarContexts, useCommandBarContextStore } from '../command-bar-context.ts'
import { type FieldCommand, ISSUE_FIELD_COMMANDS, useTargetName } from '../commands/issue-field-commands.ts'
import { type IssueTarget, issueTargetFromContexts } from '../commands/issue-target.ts'
import { openPalettePage } from '../search-store.ts'
import { stripEllipsis } from './palette-types.ts'

/**
 * `Object.entries` types its keys as plain strings, so the cast restores the link between a page
 * type and its command.
 */
const fieldCommands = Object.entries(ISSUE_FIELD_COMMANDS) as [
  FieldCommand,
  (typeof ISSUE_FIELD_COMMANDS)[FieldCommand],
][]
/**
 * The key handler takes the first match in this order: field commands, then quick actions, then
 * replies.
 */
const ISSUE_VERBS = [...fieldCommands.map(([, { action }]) => action), 'runIssueQuickAction', 'replyToIssue'] as const

/** Handles the shortcuts for the open, selected or focused issue. Renders nothing. */
export function IssueShortcuts(): null {
  const { t } = useT('search')
  const nameOf = useTargetName()
  const ws = useWorkspaceId()
  const { role } = useCurrentMember(ws)
  // A null role gets no editing shortcuts, the same as a guest.
  const isEditor = role !== null && role !== 'guest'
  const hasSingleTarget = issueTargetFromContexts(useCommandBarContexts())?.kind === 'single'
  // Passes the workspace ID only under the two conditions that `actionOf` also requires for quick
  // actions: an editor and a single target.
  const { actions: quickActions } = useActiveQuickActions(isEditor && hasSingleTarget ? ws : '')

  /** Returns undefined if the shortcut doesn't apply to the target, so that other handlers get the key. */
  const actionOf = (verb: (typeof ISSUE_VERBS)[number], target: IssueTarget): (() => void) | undefined => {
    const issue = target.kind === 'single' ? target.issue : null
    // Stands before the editor check, so this shortcut works for guests too.
    if (verb === 'replyToIssue') {
      if (!issue) return undefined
      const isOpen =
        selectCommandBarContexts(useCommandBarContextStore.getState()).some(
          (context) => context.kind === 'issue' && !context.cursor && context.issue.id === issue.id,
        ) ||
        // The code of the first side peek is still loading.
        document.querySelector(`[data-issue-peek="${CSS.escape(issue.id)}"]`) !== null
      // Waiting for a composer to mount only makes sense if the issue is open. Otherwise the key
      // stays available to other handlers.
      return composerFocusFor(issue.id) ?? (isOpen ? () => focusComposerOnceMounted(issue.id) : undefined)
    }
    if (!isEditor) return undefined
    if (verb === 'runIssueQuickAction') {
      if (!issue || quickActions.length === 0) return undefined
      const crumbs = [nameOf(target), stripEllipsis(t(($) => $.issue.run_quick_action))]
      return () => openPalettePage({ page: { type: 'issue-quick-action', issue }, crumbs })
    }
    const [type, command] = fieldCommands.find(([, { action }]) => action === verb) ?? []
    if (!type || !command) return undefined
    const crumbs = [nameOf(target), stripEllipsis(t(($) => $.issue[command.label]))]
    return () => openPalettePage({ page: { type, target }, crumbs })
  }

  // An effect event sees the role, quick actions and translations of the latest render, although
  // the listener is added only once.
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const verb = ISSUE_VERBS.find((id) => isPageShortcut(id, event))
    // Reads the store directly, because the contexts may have changed since the last render.
    const target = verb && issueTargetFromContexts(selectCommandBarContexts(useCommandBarContextStore.getState()))
    const action = target && actionOf(verb, target)
    if (!action) return
    event.preventDefault()
    action()
  })
  useEffect(() => {
    const listen = (event: KeyboardEvent) => onKeyDown(event)
    // Listens on the window, because handlers on the document run first and take precedence.
    window.addEventListener('keydown', listen)
    return () => window.removeEventListener('keydown', listen)
  }, [])
  return null
}
