import { projectActivityOptions } from '@quorvel/core/issues/queries/project-activity.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useInfiniteQuery } from '@tanstack/react-query'

/**
 * Returns a project's activity. The summary and the full list share the query, so that each page is loaded only once.
 */
export const useProjectActivity = (projectId: string) =>
  useInfiniteQuery(projectActivityOptions(useWorkspaceId(), projectId))
