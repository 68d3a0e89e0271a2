import { NodeViewWrapper, type ReactNodeViewProps } from '@tiptap/react'
import { DocMentionCard } from '../../../docs/components/doc-mention-card.tsx'
import { IssueMentionCard } from '../../../issues/chips/issue-mention-card.tsx'
import { ProjectMentionCard } from '../../../projects/components/project-mention-card.tsx'
import type { MentionAttributes } from '../../schema/attributes.ts'

/** The chip of a mentioned issue, project or document, which links to it. */
export function MentionView({ node }: ReactNodeViewProps) {
  const { type, id, label } = node.attrs as MentionAttributes
  const given = { ...(label && { fallbackLabel: label }) }
  return (
    <NodeViewWrapper as="span">
      {type === 'issue' && <IssueMentionCard issueId={id ?? ''} {...given} />}
      {type === 'project' && <ProjectMentionCard projectId={id ?? ''} {...given} />}
      {type === 'doc' && <DocMentionCard docId={id ?? ''} {...given} />}
    </NodeViewWrapper>
  )
}
