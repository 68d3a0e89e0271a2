/*
 * Renders a project's icon and title as one inline chip, needing only these two fields of the
 * project. In a narrow row the title is truncated, and `className` adds the caller's own classes.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { ProjectIcon } from '../../projects/components/project-icon.tsx'

interface IssueProjectChipProps {
  project: Pick<Project, 'icon' | 'title'>
  className?: string
}

/** The chip that shows the project of an issue. */
export const IssueProjectChip = ({ project, className }: IssueProjectChipProps) => (
  <span className={cn('inline-flex min-w-0 items-center gap-1.5 text-caption text-muted-foreground', className)}>
    <ProjectIcon project={project} size="sm" />
    <span className="truncate">{project.title}</span>
  </span>
)
