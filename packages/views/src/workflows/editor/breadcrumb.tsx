import { useT } from '@quorvel/core/lib/use-t.ts'
import { useCurrentWorkspace } from '@quorvel/core/workspace/current-workspace.ts'
import { ChevronRight } from 'lucide-react'

interface BreadcrumbProps {
  onBack: () => void
  current?: string
}

/** Breadcrumb that leads back to the list of workflows. */
export function Breadcrumb({ onBack, current }: BreadcrumbProps) {
  const { t } = useT('issues')
  const workspace = useCurrentWorkspace()
  const chevron = <ChevronRight size={14} aria-hidden className="flex-none text-faint-foreground" />
  return (
    <span className="flex min-w-0 items-center gap-1">
      {workspace && (
        <>
          <span className="truncate">{workspace.name}</span>
          {chevron}
        </>
      )}
      <button type="button" onClick={onBack} className="truncate rounded-xs hover:text-foreground">
        {t(($) => $.workflows.settings.title)}
      </button>
      {current && (
        <>
          {chevron}
          <span className="truncate">{current}</span>
        </>
      )}
    </span>
  )
}
