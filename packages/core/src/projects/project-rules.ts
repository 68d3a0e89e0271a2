/*
 * Holds small rules about projects: who may delete one, how many issues are still open, and which
 * projects a picker offers. Deletion is decided by the shared rule for work, which gets the
 * project's creator.
 */
import { canDeleteWorkOf, type Deleter } from '../agents/permissions.ts'
import type { Project } from '../types/project.ts'

export const canDeleteProject = (
  { creator_type, creator_id }: Pick<Project, 'creator_type' | 'creator_id'>,
  ...deleter: Deleter
): boolean => canDeleteWorkOf({ type: creator_type, id: creator_id }, ...deleter)

/**
 * The floor of 0 applies to each project before adding, so one with 1 issue and 4 done can't lower
 * the count of the others.
 */
export const countOpenIssues = (projects: readonly Pick<Project, 'issue_count' | 'done_count'>[]): number =>
  projects.reduce((sum, { issue_count = 0, done_count = 0 }) => sum + Math.max(0, issue_count - done_count), 0)

export const isProjectArchived = ({ archived_at }: Pick<Project, 'archived_at'>): boolean => Boolean(archived_at)

/** The options of a project picker: all active projects, and the selected one even if it is archived. */
export const selectableProjects = <Entry extends Pick<Project, 'id' | 'archived_at'>>(
  projects: readonly Entry[],
  currentId: string | null | undefined,
): Entry[] => projects.filter((project) => !isProjectArchived(project) || project.id === currentId)
