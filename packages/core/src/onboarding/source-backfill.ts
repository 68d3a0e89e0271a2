import { queryOptions } from '@tanstack/react-query'
import { useSyncExternalStore } from 'react'
import { api } from '../api/client.ts'
import { issueKeys } from '../issues/keys.ts'
import type { User } from '../types/user.ts'
import { mergeQuestionnaire, type OnboardingQuestionnaire } from './questionnaire.ts'

/** The number of dismissals after which the user isn't asked again. */
const MOST_DISMISSALS = 3

// The key must not contain a colon: a sign-out would delete it like the keys of a workspace.
const keyOf = (userId: string) => `quorvel_source_survey_dismissed_${userId}`

/** How often the user has closed the survey without an answer, on this machine. */
export function readSourceBackfillDismissCount(userId: string | undefined): number {
  if (!userId) return 0
  try {
    return Math.max(0, Number.parseInt(localStorage.getItem(keyOf(userId)) ?? '', 10) || 0)
  } catch {
    return 0
  }
}

const readers = new Set<() => void>()

function follow(reader: () => void): () => void {
  readers.add(reader)
  addEventListener('storage', reader)
  return () => {
    readers.delete(reader)
    removeEventListener('storage', reader)
  }
}

export function useSourceBackfillDismissCount(userId: string | undefined): [count: number, bump: () => void] {
  const count = useSyncExternalStore(follow, () => readSourceBackfillDismissCount(userId))
  const bump = () => {
    if (!userId) return
    try {
      localStorage.setItem(keyOf(userId), String(readSourceBackfillDismissCount(userId) + 1))
    } catch {
      // The storage may be full or blocked. The survey then opens once more than it should.
    }
    for (const reader of readers) reader()
  }
  return [count, bump]
}

/** Whether the user has neither answered nor declined the survey, and has not closed it too often. */
export function needsSourceBackfill(user: User | null, dismissCount: number): boolean {
  if (!user || dismissCount >= MOST_DISMISSALS) return false
  const { source, source_skipped } = mergeQuestionnaire(user.onboarding_questionnaire)
  return source.length === 0 && !source_skipped
}

export const mergedQuestionnairePatch = (
  stored: User['onboarding_questionnaire'],
  patch: Partial<OnboardingQuestionnaire>,
): OnboardingQuestionnaire => ({ ...mergeQuestionnaire(stored), ...patch })

export const agentCompletedIssueCountOptions = (ws: string) =>
  queryOptions({
    queryKey: [...issueKeys.all(ws), 'done-count-by-agents'],
    queryFn: async () => {
      const { total } = await api.listIssues({
        workspace_id: ws,
        status_categories: ['done'],
        assignee_types: ['agent'],
        limit: 1,
      })
      return total
    },
    enabled: ws !== '',
  })
