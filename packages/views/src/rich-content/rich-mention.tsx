import { issueIdentifierOptions } from '@quorvel/core/issues/queries/issue-identifier.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { workspaceListOptions } from '@quorvel/core/workspace/workspace-list.ts'
import { isIssueIdentifier } from '@quorvel/ui/markdown/issue-identifiers.ts'
import { useQuery } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { DocMentionCard } from '../docs/components/doc-mention-card.tsx'
import type { MentionAttributes } from '../editor/schema/attributes.ts'
import { mentionText } from '../editor/schema/mention.ts'
import { IssueMentionCard } from '../issues/chips/issue-mention-card.tsx'
import { ProjectMentionCard } from '../projects/components/project-mention-card.tsx'

/** Shows people, agents and squads by name, and everything else as a chip with a link. */
export function RichMention({ type, id, label }: MentionAttributes) {
  const given = { ...(label && { fallbackLabel: label }) }
  if (id && type === 'issue')
    return isIssueIdentifier(id) ? (
      <IdentifierIssueMentionLink identifier={id} />
    ) : (
      <IssueMentionCard issueId={id} {...given} />
    )
  if (id && type === 'project') return <ProjectMentionCard projectId={id} {...given} />
  if (id && type === 'doc') return <DocMentionCard docId={id} {...given} />
  return <span className="mention">{mentionText({ type, id, label })}</span>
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
  return issue ? <IssueMentionCard issueId={issue.id} fallbackLabel={identifier} /> : fallback
}
