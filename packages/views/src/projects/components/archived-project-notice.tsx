/*
 * Renders a status banner with an icon, a translated notice and, unless `readOnly` is set, a
 * button that restores the project. It doesn't look at whether the project is archived, so the
 * caller decides when the banner appears. It keeps no state of its own: a click hands the project
 * to the function from `useRestoreProjects` and doesn't wait for the result.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Archive } from 'lucide-react'
import { useRestoreProjects } from './use-restore-projects.ts'

interface ArchivedProjectNoticeProps {
  /**
   * The restore function receives this object unchanged, so it has to work with the id and title
   * alone.
   */
  project: Pick<Project, 'id' | 'title'>
  className?: string
  /** Hides the restore button, for users who may not restore the project. */
  readOnly?: boolean
}

/** Banner below the header of an archived project's page. */
export function ArchivedProjectNotice({ project, className, readOnly = false }: ArchivedProjectNoticeProps) {
  const { t } = useT('projects')
  const restore = useRestoreProjects()
  return (
    <div
      role="status"
      className={cn(
        'flex min-h-9 items-center gap-2 bg-surface-sunken px-4 text-label text-muted-foreground',
        className,
      )}
    >
      <Archive className="size-3.5 flex-none" />
      <span className="min-w-0">{t(($) => $.archive.notice)}</span>
      {!readOnly && (
        <Button variant="outline" size="xs" onClick={() => void restore(project)}>
          {t(($) => $.page.restore)}
        </Button>
      )}
    </div>
  )
}
