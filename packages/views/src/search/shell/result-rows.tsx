import type { AgentAvailability } from '@quorvel/core/agents/presence.ts'
import type { IssueSearchResult, ProjectSearchResult } from '@quorvel/core/api/endpoints/search.ts'
import { useIssueStatuses } from '@quorvel/core/issue-statuses/use-issue-statuses.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { isProjectArchived } from '@quorvel/core/projects/project-rules.ts'
import { toPlainLine } from '@quorvel/core/lib/plain-text.ts'
import { FileText, MessageCircle, type LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { ActorMark } from '../../actors/actor-mark.tsx'
import { availabilityConfig } from '../../agents/components/presence-display.ts'
import { StatusIcon } from '../../issues/glyphs/status-icon.tsx'
import { ShortcutKeycaps } from '../../layout/keycaps/shortcut-keycaps.tsx'
import { ArchivedProjectTag } from '../../projects/components/archived-project-tag.tsx'
import { ProjectIcon } from '../../projects/components/project-icon.tsx'
import { projectStatusColors, useProjectStatusLabels } from '../../projects/components/project-status-config.ts'
import { HighlightText } from './highlight-text.tsx'
import { usePalette } from './palette-context.ts'
import { PaletteGroup, PaletteItem, RowHint } from './palette-list.tsx'
import { stripEllipsis, type PaletteCommand, type PaletteCommandGroup } from './palette-types.ts'

interface CommandRowProps {
  command: PaletteCommand
  query: string
  /** The id of the command's group. Makes the row's id unique if several groups contain the same command. */
  scope?: string
}

export function CommandRow({ command, query, scope }: CommandRowProps) {
  const { close, push } = usePalette()
  const { id, label, icon: Icon, page, crumb, run, destructive, hint, shortcut, trailing } = command
  const choose = () => {
    if (page) {
      push({ page, crumbs: [...(crumb ? [crumb] : []), stripEllipsis(label)] })
      return
    }
    close()
    run?.()
  }
  return (
    <PaletteItem
      value={scope ? `command:${scope}:${id}` : `command:${id}`}
      type="command"
      onSelect={choose}
      className={cn(destructive && 'text-destructive data-highlighted:text-destructive [&>.lucide]:text-destructive')}
    >
      <Icon size={16} />
      <span className="min-w-0 truncate">
        <HighlightText text={label} query={query} />
      </span>
      {trailing}
      {(hint || shortcut) && (
        <RowHint>
          <span className="flex items-center gap-2">
            {hint}
            {shortcut && <ShortcutKeycaps shortcut={shortcut} decorative />}
          </span>
        </RowHint>
      )}
    </PaletteItem>
  )
}

export function CommandGroupView({ group, query }: { group: PaletteCommandGroup; query: string }) {
  if (group.commands.length === 0) return null
  return (
    <PaletteGroup heading={group.heading}>
      {group.commands.map((command) => (
        <CommandRow key={command.id} command={command} query={query} scope={group.id} />
      ))}
    </PaletteGroup>
  )
}

interface Excerpt {
  icon?: LucideIcon
  text: string | undefined
}

/** Shows text from outside the title that matches the query, below the first line of a row. */
function Excerpts({ excerpts, query }: { excerpts: readonly Excerpt[]; query: string }) {
  return excerpts.map(
    ({ icon: Icon, text }, index) =>
      text && (
        <span key={index} className="flex min-w-0 items-center gap-1.5 text-caption text-muted-foreground">
          {Icon && <Icon size={12} />}
          <span className="min-w-0 truncate">
            <HighlightText text={toPlainLine(text)} query={query} />
          </span>
        </span>
      ),
  )
}

interface FoundRowProps {
  query: string
  disabled?: boolean
  onSelect: () => void
  trailing?: ReactNode
}

/** A project in the results. An excerpt is shown only if the description matched. */
export function ProjectResultRow({
  project,
  query,
  disabled,
  onSelect,
  trailing,
}: FoundRowProps & { project: ProjectSearchResult }) {
  const labels = useProjectStatusLabels()
  const { id, title, status, match_source: source, matched_snippet: snippet } = project
  return (
    <PaletteItem value={`project:${id}`} type="project" disabled={disabled ?? false} onSelect={onSelect}>
      <ProjectIcon project={project} />
      <span className="flex min-w-0 flex-1 flex-col">
        <span className="flex min-w-0 items-center gap-2">
          <span className="min-w-0 truncate">
            <HighlightText text={title} query={query} />
          </span>
          {isProjectArchived(project) && <ArchivedProjectTag />}
          <span className={cn('ml-auto flex-none text-caption', projectStatusColors(status).textColor)}>
            {labels[status] ?? status}
          </span>
        </span>
        {source === 'description' && <Excerpts excerpts={[{ text: snippet }]} query={query} />}
      </span>
      {trailing}
    </PaletteItem>
  )
}

/** An issue in the results. Excerpts are shown only if the description or a comment matched. */
export function IssueResultRow({
  issue,
  query,
  disabled,
  onSelect,
  value,
  trailing,
}: FoundRowProps & { issue: IssueSearchResult; value?: string }) {
  const { colorOf, iconOf } = useIssueStatuses(useWorkspaceId())
  const { id, identifier, title, status, status_category, assignee_type, assignee_id } = issue
  const excerpts = [
    { icon: FileText, text: issue.matched_description_snippet },
    { icon: MessageCircle, text: issue.matched_comment_snippet },
  ]
  return (
    <PaletteItem value={value ?? id} type="issue" disabled={disabled ?? false} onSelect={onSelect}>
      <StatusIcon status={status} category={status_category ?? null} color={colorOf(status)} icon={iconOf(status)} />
      <span className="flex min-w-0 flex-1 flex-col">
        <span className="flex min-w-0 items-center gap-2.5">
          <span className="min-w-14 flex-none font-mono text-caption text-faint-foreground">{identifier}</span>
          <span className="min-w-0 truncate">
            <HighlightText text={title} query={query} />
          </span>
        </span>
        <Excerpts excerpts={excerpts} query={query} />
      </span>
      {assignee_type && assignee_id && <ActorMark actorType={assignee_type} actorId={assignee_id} size="xs" />}
      {trailing}
    </PaletteItem>
  )
}

interface AgentPresenceTextProps {
  availability: AgentAvailability | undefined
  runtimeLabel: string | undefined
}

export function AgentPresenceText({ availability, runtimeLabel }: AgentPresenceTextProps) {
  const { t } = useT('agents')
  if (!availability && !runtimeLabel) return null
  return (
    <span className="flex min-w-0 items-center gap-1.5 text-caption text-muted-foreground">
      {availability && (
        <>
          <span className={cn('size-1.5 flex-none rounded-full', availabilityConfig[availability].dotClass)} />
          <span className="flex-none">{t(($) => $.availability[availability])}</span>
        </>
      )}
      {availability && runtimeLabel && <span aria-hidden>·</span>}
      {runtimeLabel && <span className="truncate">{runtimeLabel}</span>}
    </span>
  )
}

interface ActorRowProps extends FoundRowProps {
  value: string
  actorType: 'agent' | 'squad' | 'member'
  actorId: string
  name: string
  detail?: ReactNode
  showStatusDot?: boolean
}

export function ActorRow({
  value,
  actorType,
  actorId,
  name,
  query,
  onSelect,
  disabled = false,
  detail,
  trailing,
  showStatusDot = false,
}: ActorRowProps) {
  return (
    <PaletteItem value={value} type={actorType} disabled={disabled} onSelect={onSelect}>
      <ActorMark actorType={actorType} actorId={actorId} size="xs" showStatusDot={showStatusDot} />
      <span className="max-w-2/3 flex-none truncate">
        <HighlightText text={name} query={query} />
      </span>
      <span className="min-w-0 flex-1">{detail}</span>
      {trailing}
    </PaletteItem>
  )
}

interface ObjectRowProps extends FoundRowProps {
  value: string
  icon: ReactNode
  title: string
  detail?: string | undefined
  typeLabel?: string
}

export function ObjectRow({
  value,
  icon,
  title,
  query,
  detail,
  typeLabel,
  onSelect,
  disabled = false,
}: ObjectRowProps) {
  return (
    <PaletteItem value={value} type="object" disabled={disabled} onSelect={onSelect}>
      {icon}
      <span className="min-w-0 truncate">
        <HighlightText text={title} query={query} />
      </span>
      <span className="min-w-0 flex-1 truncate text-caption text-muted-foreground">{detail}</span>
      {typeLabel && <RowHint>{typeLabel}</RowHint>}
    </PaletteItem>
  )
}
