import { issueRouteRef } from '@quorvel/core/issues/refs/issue-ref.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { X } from 'lucide-react'
import type { ReactNode } from 'react'
import { AppLink } from '../../navigation/app-link.tsx'

export interface RelationGroupProps {
  icon: ReactNode
  label: string
  /** Counts at the end of the heading. */
  aside?: ReactNode
}

/** Heading above the rows of one type of relation. */
export const RelationGroup = ({ icon, label, aside }: RelationGroupProps) => (
  <div className="flex h-7 items-center gap-1.5 text-caption font-medium text-muted-foreground not-first:mt-1">
    {icon}
    <span className="truncate">{label}</span>
    {aside && <span className="ml-auto flex-none font-normal text-faint-foreground tabular-nums">{aside}</span>}
  </div>
)

export interface RelationRowProps {
  issue: Pick<Issue, 'id' | 'identifier' | 'title'>
  icon: ReactNode
  tag?: ReactNode
  /** Called to remove the relation. If undefined, the row has no remove button. */
  onRemove?: () => void
  removeLabel?: string
  pending?: boolean
}

/** The remove button has no width until the row is hovered, so that the title can use the space. */
const removeLook = cn(
  'w-0 flex-none overflow-hidden rounded-xs py-1 text-muted-foreground hover:bg-accent hover:text-foreground disabled:opacity-50',
  'group-hover/relation:w-auto group-hover/relation:px-1 focus-visible:w-auto focus-visible:px-1',
  'pointer-coarse:w-auto pointer-coarse:px-1',
)

/** Row with a related issue. */
export function RelationRow({ issue, icon, tag, onRemove, removeLabel, pending = false }: RelationRowProps) {
  const paths = useWorkspacePaths()
  return (
    <div className="group/relation -mx-2 flex h-8 items-center gap-1 rounded-sm pr-1 pl-2 text-label font-normal hover:bg-surface-hover">
      <AppLink
        href={paths.issueDetail(issueRouteRef(issue))}
        title={issue.title}
        newTabTitle={issue.identifier}
        className="flex h-full min-w-0 flex-1 items-center gap-2 rounded-sm"
      >
        {icon}
        <span translate="no" className="flex-none font-mono text-caption text-muted-foreground">
          {issue.identifier}
        </span>
        <span className="truncate">{issue.title}</span>
      </AppLink>
      {tag}
      {onRemove && (
        <button type="button" aria-label={removeLabel} disabled={pending} onClick={onRemove} className={removeLook}>
          <X size={14} aria-hidden />
        </button>
      )}
    </div>
  )
}
