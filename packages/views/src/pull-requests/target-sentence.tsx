import { useStatusLabel } from '@quorvel/core/issue-statuses/use-status-label.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { WorkspaceStatusIcon } from '../issues/glyphs/workspace-status-icon.tsx'

/** Placeholder for the status icon in a translated sentence. Translations never contain the invisible separators. */
export const STATUS_SLOT = '\u2063status\u2063'

interface TargetSentenceProps {
  /** A translated sentence that contains `STATUS_SLOT` in place of the status. */
  sentence: string
  /** The key of the status. */
  target: string
}

export function TargetSentence({ sentence, target }: TargetSentenceProps) {
  const [before, after = ''] = sentence.split(STATUS_SLOT)
  const label = useStatusLabel(useWorkspaceId())(target)
  return (
    <>
      {before}
      <span className="inline-flex items-center gap-1 align-bottom whitespace-nowrap text-foreground">
        <WorkspaceStatusIcon status={target} className="size-3" />
        {label}
      </span>
      {after}
    </>
  )
}
