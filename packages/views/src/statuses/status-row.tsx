/*
 * Renders one status as a row with its icon, name, description, badges and actions. If a function
 * for the workflow usage is passed, the row takes its embedded form, which adds the key and the
 * usage but explains fewer built-in statuses. An archived status has no menu and offers a button
 * to its issues instead. The row saves nothing itself: its actions call the parent, and a missing
 * move callback disables the menu item.
 */
import { issueStatusColor } from '@quorvel/core/issue-statuses/status-catalog.ts'
import { useStatusLabel } from '@quorvel/core/issue-statuses/use-status-label.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { derivePRMergeStatus } from '@quorvel/core/source-control/source-control-settings.ts'
import type { IssueStatus, IssueStatusCategory } from '@quorvel/core/types/issue.ts'
import { useCurrentWorkspace } from '@quorvel/core/workspace/current-workspace.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { DragGrip } from '@quorvel/ui/drag/drag-grip.tsx'
import { dragItem } from '@quorvel/ui/drag/marks.ts'
import { Archive, ArrowDown, ArrowUp, Ellipsis, Lock, Pencil, Zap } from 'lucide-react'
import { StatusIcon } from '../issues/glyphs/status-icon.tsx'
import { revealInRow } from '../layout/collection-list/reveal-in-row.ts'
import { AppLink } from '../navigation/app-link.tsx'
import { settingsHref } from '../settings/navigation/settings-address.ts'
import { StatusIssuesButton } from './status-issues-button.tsx'

/** Built-in statuses with special behaviour, which is explained even if there is little space. */
const BEHAVIOR_STATUSES: ReadonlySet<string> = new Set(['backlog', 'todo', 'done'])

interface StatusRowProps {
  status: IssueStatus
  category: IssueStatusCategory
  canManage: boolean
  /**
   * Decides whether the row has a drag handle. It stays true while an order is being saved, so the
   * handle remains and only dragging is blocked by isSorting.
   */
  canSort: boolean
  isSorting: boolean
  /**
   * Its presence alone selects the embedded form, even if it returns 0 for this status.
   */
  workflowUsage: ((statusKey: string) => number) | undefined
  /**
   * Undefined for the first active status, for an archived one and while an order is being saved.
   */
  onMoveUp: (() => void) | undefined
  /**
   * Undefined in the same cases, but for the last active status instead of the first.
   */
  onMoveDown: (() => void) | undefined
  onEdit: (status: IssueStatus) => void
  onArchive: (status: IssueStatus) => void
  onInspect: (status: IssueStatus) => void
}

/**
 * The rest object holds canManage and the callbacks, which are passed on to the menu together.
 */
export function StatusRow({ status, category, canSort, isSorting, workflowUsage, ...props }: StatusRowProps) {
  const { t } = useT('settings')
  const labelOf = useStatusLabel(useWorkspaceId())
  const { id, key, icon, is_system: isBuiltIn, archived_at: archivedAt } = status
  // The stored name of a built-in status isn't used. Its label is looked up by its key.
  const label = isBuiltIn ? labelOf(key) : status.name
  const isEmbedded = workflowUsage !== undefined
  // Outside the embedded form every built-in status may have an explanation. Inside it, done keeps
  // its explanation while in_progress has none.
  const isExplained = !isEmbedded || BEHAVIOR_STATUSES.has(key)
  // Can be false or empty, and then the paragraph is left out. The empty default value prevents
  // the translation key from appearing as text if a built-in status has no explanation.
  const description = isBuiltIn
    ? isExplained && t(($) => $.issue_statuses.built_in_descriptions[key], { defaultValue: '' })
    : status.description
  // The fallback of 0 is never displayed, because the usage text needs the embedded form, in which
  // the function exists.
  const usage = workflowUsage?.(key) ?? 0
  // Contains the name, so that a screen reader can tell the handles of the rows apart. The tests
  // find the handles by this label too.
  const reorder = t(($) => $.issue_statuses.actions.reorder, { name: label })
  // The kind of the drag item contains the category, so rows of different categories have
  // different kinds. A row that can't be sorted gets an empty span in place of the handle, which
  // keeps its icon in line with the others.
  return (
    <li
      data-menu-row=""
      {...dragItem(id, { kind: `status-${category}`, isDisabled: !canSort || isSorting })}
      className={cn(
        'flex min-h-11 items-center gap-2 border-t border-border bg-surface py-1.5 pr-3 pl-2 text-label font-normal',
        'hover:bg-surface-hover data-dragged:relative data-dragged:z-1 data-dragged:shadow-menu',
        archivedAt && 'text-muted-foreground',
      )}
    >
      {canSort ? <DragGrip label={reorder} isBusy={isSorting} /> : <span className="w-6 flex-none" />}
      <StatusIcon
        status={key}
        category={category}
        color={issueStatusColor(status)}
        icon={icon ?? null}
        className="size-4 flex-none"
      />
      <div className="flex min-w-0 flex-1 flex-col">
        <div className="flex min-w-0 flex-wrap items-center gap-x-2 gap-y-1">
          <span className="truncate font-medium">{label}</span>
          {isEmbedded && isBuiltIn && <Badge variant="outline">{t(($) => $.issue_statuses.builtin_badge)}</Badge>}
          {isEmbedded && <span className="font-mono text-caption text-faint-foreground">{key}</span>}
          {!archivedAt && <MergeBadge statusKey={key} />}
          {archivedAt && (
            <DeferredTooltip
              content={t(($) => $.issue_statuses.archived_hint)}
              trigger={
                <span>
                  <Badge variant="outline">{t(($) => $.issue_statuses.archived_badge)}</Badge>
                </span>
              }
            />
          )}
        </div>
        {description && <p className="text-caption text-muted-foreground">{description}</p>}
      </div>
      {isEmbedded && !isBuiltIn && !archivedAt && (
        <span className="flex-none text-caption text-muted-foreground">
          {usage > 0
            ? t(($) => $.issue_statuses.workflow_usage, { count: usage })
            : t(($) => $.issue_statuses.workflow_usage_none)}
        </span>
      )}
      {archivedAt && <StatusIssuesButton size="sm" onClick={() => props.onInspect(status)} />}
      {props.canManage && !archivedAt && <StatusMenu status={status} label={label} {...props} />}
    </li>
  )
}

/** Marks the status that issues get when their pull requests are merged. Links to the setting. */
function MergeBadge({ statusKey }: { statusKey: string }) {
  const { t } = useT('settings')
  const paths = useWorkspacePaths()
  const workspace = useCurrentWorkspace()
  // Each row compares its own key with the setting, so the badge appears only where they match.
  // Without a workspace there is no setting to compare with.
  if (!workspace || derivePRMergeStatus(workspace) !== statusKey) return null
  return (
    <AppLink href={settingsHref(paths.settings(), new URLSearchParams(), 'code', { section: 'pr-merge-status' })}>
      <Badge variant="secondary">
        <Zap size={10} aria-hidden />
        {t(($) => $.issue_statuses.pr_auto_complete_badge)}
      </Badge>
    </AppLink>
  )
}

type StatusMenuProps = Pick<StatusRowProps, 'status' | 'onMoveUp' | 'onMoveDown' | 'onEdit' | 'onArchive'> & {
  /**
   * The name that the row has worked out, because the stored name isn't the one shown for a
   * built-in status.
   */
  label: string
}

/**
 * The move callbacks also carry the disabled state: an undefined one disables its item. The items
 * stay in the menu, so its layout is the same at both ends of the list.
 */
function StatusMenu({ status, label, onMoveUp, onMoveDown, onEdit, onArchive }: StatusMenuProps) {
  const { t } = useT('settings')
  // A built-in status can be moved but neither edited nor archived. The note at the end of the
  // menu tells the user why those two items are disabled.
  const isLocked = status.is_system
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        render={
          <Button
            variant="ghost"
            size="icon-xs"
            aria-label={t(($) => $.issue_statuses.actions.open, { name: label })}
            className={revealInRow}
          />
        }
      >
        <Ellipsis />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <DropdownMenuItem disabled={!onMoveUp} onClick={() => onMoveUp?.()}>
          <ArrowUp />
          {t(($) => $.issue_statuses.actions.move_up)}
        </DropdownMenuItem>
        <DropdownMenuItem disabled={!onMoveDown} onClick={() => onMoveDown?.()}>
          <ArrowDown />
          {t(($) => $.issue_statuses.actions.move_down)}
        </DropdownMenuItem>
        <DropdownMenuSeparator />
        <DropdownMenuItem disabled={isLocked} onClick={() => onEdit(status)}>
          <Pencil />
          {t(($) => $.issue_statuses.actions.edit)}
        </DropdownMenuItem>
        <DropdownMenuItem variant="destructive" disabled={isLocked} onClick={() => onArchive(status)}>
          <Archive />
          {t(($) => $.issue_statuses.actions.archive)}
        </DropdownMenuItem>
        {isLocked && (
          <p className="flex max-w-56 items-center gap-2 px-2 py-1.5 text-caption text-muted-foreground">
            <Lock size={12} aria-hidden className="flex-none" />
            {t(($) => $.issue_statuses.built_in_locked)}
          </p>
        )}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
