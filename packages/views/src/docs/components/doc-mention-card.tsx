import { DOCS_V1_FLAG, useFeatureEnabled } from '@quorvel/core/config/feature-flags.ts'
import { docTreeOptions } from '@quorvel/core/docs/doc-data.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useQuery } from '@tanstack/react-query'
import { FileText } from 'lucide-react'
import { CHIP_CLASS, CHIP_IN_LINK_CLASS, CHIP_LINK_CLASS } from '../../issues/chips/chip-class.ts'
import { AppLink } from '../../navigation/app-link.tsx'

export interface DocMentionCardProps {
  docId: string
  /** The label in the Markdown, used if the document can't be found. */
  fallbackLabel?: string
}

/** A link to a document within a text. */
export function DocMentionCard({ docId, fallbackLabel }: DocMentionCardProps) {
  const { t } = useT('docs')
  const ws = useWorkspaceId()
  const paths = useWorkspacePaths()
  const isOn = useFeatureEnabled(DOCS_V1_FLAG, false)
  const { data } = useQuery({ ...docTreeOptions(ws), enabled: isOn && ws !== '' })
  const doc = data?.docs.find(({ id }) => id === docId)
  const title = (doc ? doc.title : fallbackLabel) || t(($) => $.untitled)
  return (
    <AppLink href={paths.docDetail(docId)} newTabTitle={title} className={cn('doc-mention', CHIP_LINK_CLASS)}>
      <span className={cn(CHIP_CLASS, CHIP_IN_LINK_CLASS)}>
        <FileText size={14} className="text-muted-foreground" />
        <span className={cn('truncate leading-4', !doc && 'text-muted-foreground')}>{title}</span>
      </span>
    </AppLink>
  )
}
