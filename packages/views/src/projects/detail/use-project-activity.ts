import { projectActivityOptions } from '@quorvel/core/issues/queries/project-activity.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useInfiniteQuery } from '@tanstack/react-query'

/** Shared by the digest beside the page and the full list, which therefore load each page once. */
export const useProjectActivity = (projectId: string) =>
  useInfiniteQuery(projectActivityOptions(useWorkspaceId(), projectId))
