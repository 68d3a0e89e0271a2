import { useIssueStatuses } from '@quorvel/core/issue-statuses/use-issue-statuses.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { toPlainLine } from '@quorvel/core/lib/plain-text.ts'
import { FileText, ListTodo } from 'lucide-react'
import { memo } from 'react'
import { ActorAvatar } from '../../../actors/actor-avatar.tsx'
import { NamesakeAddress } from '../../../actors/namesake-address.tsx'
import { StatusIcon } from '../../../issues/glyphs/status-icon.tsx'
import { ArchivedProjectTag } from '../../../projects/components/archived-project-tag.tsx'
import { ProjectIcon } from '../../../projects/components/project-icon.tsx'
import { projectStatusColors } from '../../../projects/components/project-status-config.ts'
import { SuggestionRow } from '../popup/suggestion-list.tsx'
import { blockedReasonLabel } from './blocked-reason-label.ts'
import type { MentionItem } from './mention-item.ts'

export interface MentionRowProps {
  item: MentionItem
  isHighlighted: boolean
  onHighlight: (item: MentionItem) => void
  onAccept: (item: MentionItem) => void
}

export const MentionRow = memo(({ item, isHighlighted, onHighlight, onAccept }: MentionRowProps) => {
  const { t } = useT('issues')
  const { type, label, disabledReason } = item
  const Content = type === 'issue' || type === 'project' || type === 'doc' ? contents[type] : ActorContent
  const row = (reason?: string) => (
    <SuggestionRow
      isHighlighted={isHighlighted}
      isDisabled={Boolean(reason)}
      onHighlight={() => onHighlight(item)}
      onAccept={() => onAccept(item)}
      aria-label={reason && `${label}: ${reason}`}
    >
      <Content item={item} />
    </SuggestionRow>
  )
  if (!disabledReason) return row()
  const reason = blockedReasonLabel(disabledReason, t)
  return <DeferredTooltip trigger={row(reason)} content={reason} side="top" />
})

interface Shown {
  item: MentionItem
}

function IssueContent({ item: { label, description, status, statusCategory } }: Shown) {
  const { colorOf, iconOf } = useIssueStatuses(useWorkspaceId())
  const isOver = statusCategory === 'done' || statusCategory === 'closed'
  return (
    <span className={cn('flex min-w-0 items-center gap-2', isOver && 'opacity-60')}>
      {status ? (
        <StatusIcon status={status} category={statusCategory} color={colorOf(status)} icon={iconOf(status)} />
      ) : (
        <ListTodo size={16} className="text-muted-foreground" />
      )}
      <span translate="no" className="flex-none font-mono text-caption text-muted-foreground">
        {label}
      </span>
      <span className={cn('truncate', isOver && 'line-through')}>{description}</span>
    </span>
  )
}

function ProjectContent({ item: { label, description, icon, projectStatus, projectArchived } }: Shown) {
  return (
    <>
      <ProjectIcon project={{ icon }} />
      <span className="flex min-w-0 flex-1 flex-col">
        <span className="truncate">{label}</span>
        {description && <span className="truncate text-caption text-muted-foreground">{toPlainLine(description)}</span>}
      </span>
      {projectArchived && <ArchivedProjectTag />}
      <span
        aria-hidden
        className={cn('size-2 flex-none rounded-full', projectStatusColors(projectStatus ?? '').dotColor)}
      />
    </>
  )
}

const DocContent = ({ item }: Shown) => (
  <>
    <FileText size={16} />
    <span className="truncate">{item.label}</span>
  </>
)

function ActorContent({ item: { type, id, label } }: Shown) {
  const { t } = useT('editor')
  const name = type === 'all' ? t(($) => $.mention.all_members) : label
  return (
    <>
      <ActorAvatar
        actorType={type === 'agent' || type === 'squad' ? type : 'member'}
        actorId={id}
        name={name}
        size="sm"
        showStatusDot
        profileLink={false}
      />
      <span className="truncate">{name}</span>
      <NamesakeAddress type={type} id={id} />
      {(type === 'agent' || type === 'squad') && (
        <Badge variant="outline" className="ml-auto">
          {type === 'agent' ? t(($) => $.mention.agent_badge) : t(($) => $.mention.squad_badge)}
        </Badge>
      )}
    </>
  )
}

const contents = { issue: IssueContent, project: ProjectContent, doc: DocContent }
