/*
 * Draws a project's emoji in one of three sizes, with a folder as the substitute, and hides it
 * from screen readers because it is decoration.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { isEmoji } from '@quorvel/core/lib/is-emoji.ts'
import type { Project } from '@quorvel/core/types/project.ts'

const sizes = { sm: 'size-4 text-label', md: 'size-5 text-body-lg', lg: 'size-8 text-title-lg' }

export interface ProjectIconProps {
  project?: Pick<Project, 'icon'> | null
  size?: keyof typeof sizes
  className?: string
}

/** The icon of a project, which is an emoji. */
export function ProjectIcon({ project, size = 'sm', className }: ProjectIconProps) {
  // A missing project, a null icon and an icon of spaces all end up as an empty string and so show
  // the folder.
  const icon = project?.icon?.trim() ?? ''
  return (
    <span
      aria-hidden
      className={cn('inline-flex flex-none items-center justify-center leading-none', sizes[size], className)}
    >
      {isEmoji(icon) ? icon : '📁'}
    </span>
  )
}
