import {
  selectRecentContexts,
  useRecentContextStore,
  type RecentContextEntry,
} from '@quorvel/core/chat/recent-context-store.ts'
import { issueDetailOptions } from '@quorvel/core/issues/refs/issue-detail.ts'
import { isUnavailable, visibleRecord } from '@quorvel/core/issues/refs/use-issue-read-state.ts'
import { useIssue } from '@quorvel/core/issues/refs/use-issue.ts'
import { decodeUriPart } from '@quorvel/core/lib/decode-uri-part.ts'
import { projectDetailOptions } from '@quorvel/core/projects/project-list.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { useQueries, useQuery, type UseQueryResult } from '@tanstack/react-query'
import { useMemo } from 'react'
import { issueToMention, projectToMention } from '../../editor/extensions/mention/mention-candidates.ts'
import { mentionItemKey, type MentionItem } from '../../editor/extensions/mention/mention-item.ts'
import { useNavigation } from '../../navigation/navigation-context.tsx'

const MAX_RECENT_MENTION_ITEMS = 8
const RECORD_STALE_MS = 30_000

interface ContextRoute {
  type: 'issue' | 'project'
  id: string
}

const pageTypes = new Map<string, ContextRoute['type']>([
  ['issues', 'issue'],
  ['projects', 'project'],
])

/**
 * Returns the issue or project to which a URL belongs. Returns undefined for other pages, including sub-pages of an
 * issue or project.
 */
export function parseCurrentContextRoute(pathname: string, searchParams: URLSearchParams): ContextRoute | undefined {
  const [, , page = '', ref] = /^\/([^/]+)\/([^/]+)(?:\/([^/]+))?$/.exec(pathname) ?? []
  if (ref === undefined) {
    const issue = page === 'inbox' && searchParams.get('issue')
    return issue ? { type: 'issue', id: issue } : undefined
  }
  const type = pageTypes.get(page)
  const id = decodeUriPart(ref)
  return type && id ? { type, id } : undefined
}

/**
 * Returns the menu item for a recently visited record. Until the record is loaded, the item shows the data that was stored during the
 * visit.
 */
function hydrateRecentEntry(entry: RecentContextEntry, record: Issue | Project | undefined): MentionItem {
  const { type, id, label, subtitle, status, projectStatus, icon } = entry
  const item: MentionItem = record
    ? type === 'issue'
      ? issueToMention(record as Issue)
      : projectToMention(record as Project)
    : {
        type,
        id,
        label,
        ...(subtitle && { description: subtitle }),
        ...(status && { status }),
        ...(projectStatus && { projectStatus }),
        ...(type === 'project' && { icon: icon ?? null }),
      }
  return { ...item, group: 'recent' }
}

/** Null for records that are gone or that the user can't see any more. */
const recordsOf = (results: UseQueryResult<Issue | Project>[]) =>
  results.map(({ data, error }) => (isUnavailable(error) ? null : data))

const noVisits: readonly RecentContextEntry[] = []

/**
 * Returns what can be attached to a chat: the current page's record, then recently visited ones. While it isn't `enabled`, it returns nothing
 * and loads no records.
 */
export function useChatContextItems(wsId: string, enabled = true): MentionItem[] {
  const { pathname, searchParams } = useNavigation()
  const route = enabled ? parseCurrentContextRoute(pathname, searchParams) : undefined
  const visits = useRecentContextStore(selectRecentContexts(wsId))
  const recent = useMemo(() => (enabled ? visits.slice(0, MAX_RECENT_MENTION_ITEMS) : noVisits), [enabled, visits])
  const idOf = (type: ContextRoute['type']) => (route?.type === type ? route.id : '')
  const issue = useIssue(wsId, idOf('issue'))
  const project = visibleRecord(
    useQuery({ ...projectDetailOptions(wsId, idOf('project')), enabled: idOf('project') !== '' }),
  )
  const records = useQueries({
    queries: recent.map(({ type, id }) => ({
      ...((type === 'issue' ? issueDetailOptions(wsId, id) : projectDetailOptions(wsId, id)) as ReturnType<
        typeof issueDetailOptions
      >),
      staleTime: RECORD_STALE_MS,
    })),
    combine: recordsOf,
  })
  return useMemo(() => {
    const current = [issue && issueToMention(issue), project && projectToMention(project)]
      .filter((item) => item !== undefined)
      .map((item): MentionItem => ({ ...item, group: 'current' }))
    const currentKeys = current.map(mentionItemKey)
    const visited = recent
      .flatMap((entry, index) => {
        const record = records[index]
        return record === null ? [] : hydrateRecentEntry(entry, record)
      })
      .filter((item) => !currentKeys.includes(mentionItemKey(item)))
    return [...current, ...visited]
  }, [issue, project, recent, records])
}
