import { issueIdentifierOptions } from '@quorvel/core/issues/queries/issue-identifier.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { withoutDirectionMarks } from '@quorvel/core/lib/direction-marks.ts'
import { workspaceListOptions } from '@quorvel/core/workspace/workspace-list.ts'
import { isIssueIdentifier } from '@quorvel/ui/markdown/issue-identifiers.ts'
import { useQuery } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { DocMentionCard } from '../docs/components/doc-mention-card.tsx'
import type { MentionAttributes } from '../editor/schema/attributes.ts'
import { mentionText } from '../editor/schema/mention.ts'
import { IssueMentionCard } from '../issues/chips/issue-mention-card.tsx'
import { ProjectMentionCard } from '../projects/components/project-mention-card.tsx'

/** The attributes by which the editor recognises a mention when the text is copied and pasted. */
const mentionData = ({ type, id, label }: MentionAttributes) => ({
  'data-type': 'mention',
  'data-mention-type': type,
  'data-mention-id': id ?? undefined,
  'data-label': label ?? undefined,
})

/** Shows people, agents and squads by name, and everything else as a chip with a link. */
export function RichMention({ type, id, label: written }: MentionAttributes) {
  const label = written && withoutDirectionMarks(written)
  if (id && type === 'issue' && isIssueIdentifier(id)) return <IdentifierIssueMentionLink identifier={id} />
  const data = mentionData({ type, id, label })
  const given = { ...(label && { fallbackLabel: label }) }
  const chip =
    (id && type === 'issue' && <IssueMentionCard issueId={id} {...given} />) ||
    (id && type === 'project' && <ProjectMentionCard projectId={id} {...given} />) ||
    (id && type === 'doc' && <DocMentionCard docId={id} {...given} />)
  if (chip) return <span {...data}>{chip}</span>
  return (
    <span className="mention" {...data}>
      {mentionText({ type, id, label })}
    </span>
  )
}

interface IdentifierIssueMentionLinkProps {
  identifier: string
  /** Shown if the workspace has no such issue. */
  fallback?: ReactNode
}

/** Shows an issue identifier from a plain text as a chip. If there is no such issue, the text stays unchanged. */
export function IdentifierIssueMentionLink({ identifier, fallback = identifier }: IdentifierIssueMentionLinkProps) {
  const ws = useWorkspaceId()
  const { data: prefix } = useQuery({
    ...workspaceListOptions(),
    select: (workspaces) => workspaces.find(({ id }) => id === ws)?.issue_prefix,
  })
  // Avoids requests for text such as "UTF-8", which has the same format.
  const mayExist = prefix !== undefined && identifier.toUpperCase().startsWith(`${prefix?.toUpperCase()}-`)
  const { data: issue } = useQuery({ ...issueIdentifierOptions(ws, identifier), enabled: ws !== '' && mayExist })
  if (!issue) return fallback
  return (
    <span {...mentionData({ type: 'issue', id: issue.id, label: identifier })}>
      <IssueMentionCard issueId={issue.id} fallbackLabel={identifier} />
    </span>
  )
}
