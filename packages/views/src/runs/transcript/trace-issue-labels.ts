import { issueDetailOptions } from '@quorvel/core/issues/refs/issue-detail.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useQueries, type UseQueryResult } from '@tanstack/react-query'
import { useMemo } from 'react'
import type { TranscriptItem } from './build-timeline.ts'

const uuid = String.raw`[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}`
const wholeUuid = new RegExp(`^${uuid}$`, 'i')
const standaloneUuid = new RegExp(String.raw`(?<![\w-])${uuid}(?![\w-])`, 'gi')
/** Matches issue ids in commands of the product's command-line tool. */
const issueCommand = new RegExp(
  String.raw`\bquorvel\s+issue\s+(?:get|update|comment\s+(?:list|add))\s+["']?(${uuid})(?![\w-])`,
  'gi',
)

const idsInCommand = (command: unknown): string[] =>
  typeof command === 'string' ? [...command.matchAll(issueCommand)].flatMap(([, id]) => id ?? []) : []

/** Ids of the run's issue and the issues that its calls mention, in lower case. */
export function collectTraceIssueIds(issueId: string | undefined, events: readonly TranscriptItem[]): string[] {
  const ids = new Set<string>()
  const add = (value: unknown) => {
    if (typeof value === 'string' && wholeUuid.test(value)) ids.add(value.toLowerCase())
  }
  add(issueId)
  for (const { type, input } of events) {
    if (type !== 'tool_use' || !input) continue
    add(input['issue_id'])
    for (const id of [...idsInCommand(input['command']), ...idsInCommand(input['cmd'])]) add(id)
  }
  return [...ids]
}

/** `labels` maps issue ids in lower case to identifiers. Unknown ids stay unchanged. */
export const replaceTraceIssueIds = (text: string, labels: ReadonlyMap<string, string>): string =>
  labels.size === 0 ? text : text.replaceAll(standaloneUuid, (id) => labels.get(id.toLowerCase()) ?? id)

const FRESH_FOR_MS = 60_000

/** Returns plain data, so that the query client keeps the same object if nothing has changed. */
const identifiersOf = (results: UseQueryResult<Issue>[]) =>
  results.flatMap(({ data }) => (data?.id && data.identifier ? [[data.id.toLowerCase(), data.identifier]] : []))

/** Returns a function that replaces issue ids with identifiers. Only for summaries on screen, not for details or copied text. */
export function useTraceIssueLabels(
  workspaceId: string,
  issueId: string | undefined,
  events: readonly TranscriptItem[],
  enabled = true,
): (text: string) => string {
  const ids = useMemo(() => collectTraceIssueIds(issueId, events), [issueId, events])
  const identifiers = useQueries({
    queries: ids.map((id) => ({
      ...issueDetailOptions(workspaceId, id),
      enabled: enabled && workspaceId !== '',
      staleTime: FRESH_FOR_MS,
      retry: false,
    })),
    combine: identifiersOf,
  })
  return useMemo(() => {
    const labels = new Map(identifiers as [string, string][])
    return (text) => replaceTraceIssueIds(text, labels)
  }, [identifiers])
}
