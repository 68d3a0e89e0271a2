import { queryOptions, type QueryClient } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import { writeEntry } from '../../cache/entries.ts'
import { costlyRead } from '../../cache/rereads.ts'
import { groupRows } from '../../lib/group-rows.ts'
import type { Issue } from '../../types/issue.ts'
import { issueKeys } from '../keys.ts'

export const childIssuesOptions = (ws: string, parentId: string) =>
  queryOptions({
    queryKey: issueKeys.children(ws, parentId),
    queryFn: () => api.listIssueChildren(parentId),
    enabled: ws !== '' && parentId !== '',
  })

export interface ChildProgress {
  done: number
  total: number
}

/** The number of completed sub-issues for each parent in the workspace. */
export const childIssueProgressOptions = (ws: string) =>
  queryOptions({
    queryKey: issueKeys.childProgress(ws),
    queryFn: () => api.getChildIssueProgress(),
    select: progressByParent,
    meta: costlyRead,
    enabled: ws !== '',
  })

const progressByParent = ({ progress }: Awaited<ReturnType<typeof api.getChildIssueProgress>>) =>
  new Map<string, ChildProgress>(progress.map(({ parent_issue_id, done, total }) => [parent_issue_id, { done, total }]))

export const CHILDREN_BY_PARENTS_CHUNK_SIZE = 200

/**
 * Fetches the sub-issues of many parents, in chunks that the server accepts. `parentIds` is part of the cache key, so
 * it must be sorted and without duplicates.
 */
export async function fetchAndHydrateChildrenByParents(
  client: QueryClient,
  ws: string,
  parentIds: readonly string[],
): Promise<Map<string, Issue[]>> {
  const chunks = Array.from({ length: Math.ceil(parentIds.length / CHILDREN_BY_PARENTS_CHUNK_SIZE) }, (_, n) =>
    parentIds.slice(n * CHILDREN_BY_PARENTS_CHUNK_SIZE, (n + 1) * CHILDREN_BY_PARENTS_CHUNK_SIZE),
  )
  const answers = await Promise.all(chunks.map((ids) => api.listChildrenByParents(ids)))
  const children = answers.flatMap(({ issues }) => issues).filter(({ parent_issue_id }) => parent_issue_id)
  const byParent = groupRows(children, ({ parent_issue_id }) => parent_issue_id!)
  // Also fills the entry of each parent, so that its screens need no request.
  for (const [parentId, siblings] of byParent)
    writeEntry<Issue[]>(client, issueKeys.children(ws, parentId), (held) => (held?.length ? held : siblings))
  return byParent
}
