import { cn } from '@quorvel/core/lib/cn.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { githubShortLabel } from './github-short-label.ts'

interface RepoUrlTextProps {
  url: string
  description?: string
  className?: string
}

/** A repository in a list: its short name and description, with the full URL as a tooltip. */
export const RepoUrlText = ({ url, description, className }: RepoUrlTextProps) => (
  <DeferredTooltip
    content={<span className="break-all">{url}</span>}
    trigger={
      <span className={cn('flex min-w-0 flex-col', className)}>
        <span className="truncate">{githubShortLabel(url)}</span>
        {description?.trim() && (
          <span className="truncate text-caption text-muted-foreground">{description.trim()}</span>
        )}
      </span>
    }
  />
)
