import { useEffect, useEffectEvent } from 'react'
import { useRecentIssuesStore } from '../issues/recent-issues.ts'
import type { Issue } from '../types/issue.ts'
import type { Project } from '../types/project.ts'
import { useRecentContextStore, type RecentContextEntry } from './recent-context-store.ts'

/** Records a visit once the record has loaded, and only once for each record. */
function useRecordVisit(workspaceId: string, entry: Omit<RecentContextEntry, 'visitedAt'> | undefined): void {
  const record = useEffectEvent(() => {
    if (entry) useRecentContextStore.getState().recordVisit(workspaceId, entry)
  })
  const id = entry?.id
  useEffect(() => {
    if (workspaceId && id) record()
  }, [workspaceId, id])
}

/** Chats offer the visited issues as context, and the command palette and issue pickers list them as recent. */
export function useRecordIssueVisit(workspaceId: string, issue: Issue | null | undefined): void {
  useRecordVisit(
    workspaceId,
    issue
      ? { type: 'issue', id: issue.id, label: issue.identifier, subtitle: issue.title, status: issue.status }
      : undefined,
  )
  const id = issue?.id
  useEffect(() => {
    if (workspaceId && id) useRecentIssuesStore.getState().recordVisit(workspaceId, id)
  }, [workspaceId, id])
}

export const useRecordProjectVisit = (workspaceId: string, project: Project | null | undefined): void =>
  useRecordVisit(
    workspaceId,
    project
      ? {
          type: 'project',
          id: project.id,
          label: project.title,
          projectStatus: project.status,
          icon: project.icon ?? undefined,
        }
      : undefined,
  )
