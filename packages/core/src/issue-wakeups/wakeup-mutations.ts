import { type QueryKey, useQueryClient } from '@tanstack/react-query'
import { type ApiClient, api } from '../api/client.ts'
import { createListed } from '../api/create-listed.ts'
import { createOnce } from '../api/lost-answers.ts'
import { saveOnce } from '../api/save-once.ts'
import type { CreateIssueWakeupInput } from '../api/endpoints/wakeups.ts'
import { refreshAndWait } from '../cache/refresh-and-wait.ts'
import { issueKeys } from '../issues/keys.ts'
import { useWorkspaceMutation } from '../platform/use-workspace-mutation.ts'
import { systemWakeupKeys, wakeupKeys } from './keys.ts'

type Input<Call extends keyof ApiClient> = ApiClient[Call] extends (...given: infer Given) => unknown
  ? Given extends [...unknown[], infer Last]
    ? Last
    : never
  : never

/** Resolves after the visible rules have been refetched, because the server sends no event for the change. */
function useWakeupMutation<Variables, Answer>(
  within: string,
  mutationFn: (variables: Variables) => Promise<Answer>,
  familiesOf: (variables: Variables) => QueryKey[],
) {
  const cache = useQueryClient()
  return useWorkspaceMutation<Answer, Error, Variables, unknown>(
    { mutationFn, onSettled: (_answer, _error, variables) => refreshAndWait(cache, familiesOf(variables)) },
    within,
  )
}

/** Gives the issue a setting of its own, so that it no longer follows the workspace's default. */
export const useUpdateIssueSystemWakeup = (ws: string, issueId: string) =>
  useWakeupMutation(
    issueId,
    ({ rule, ...input }: { rule: string } & Input<'updateIssueSystemWakeup'>) =>
      api.updateIssueSystemWakeup(issueId, rule, input),
    () => [systemWakeupKeys.issue(ws, issueId), wakeupKeys.workspace(ws), systemWakeupKeys.defaults(ws)],
  )

/** Changes the default for all issues without a setting of their own. */
export const useUpdateWorkspaceSystemWakeup = (ws: string) =>
  useWakeupMutation(
    '',
    ({ rule, ...input }: { rule: string } & Input<'updateWorkspaceSystemWakeup'>) =>
      api.updateWorkspaceSystemWakeup(rule, input),
    () => [systemWakeupKeys.defaults(ws), systemWakeupKeys.issues(ws), wakeupKeys.workspace(ws)],
  )

export const useEditWakeupInstruction = (ws: string, issueId: string) =>
  useWakeupMutation(
    issueId,
    ({ id, ...input }: { id: string } & Input<'editIssueWakeupInstruction'>) => {
      const here = api.here()
      return saveOnce(
        { instruction: input.instruction },
        () => here.editIssueWakeupInstruction(issueId, id, input),
        async () => (await here.listIssueWakeups(issueId)).find((wakeup) => wakeup.id === id),
      )
    },
    () => [wakeupKeys.workspace(ws), wakeupKeys.issue(ws, issueId)],
  )

/** Changes one rule of an issue. That may also start or cancel a run. */
const useIssueWakeupMutation = <Variables, Answer>(
  ws: string,
  issueId: string,
  mutationFn: (variables: Variables) => Promise<Answer>,
) => useWakeupMutation(issueId, mutationFn, () => issueWakeupFamilies(ws, issueId))

export const useCreateIssueWakeup = (ws: string, issueId: string) =>
  useIssueWakeupMutation(ws, issueId, (input: CreateIssueWakeupInput) =>
    createListed('createIssueWakeup', [issueId, input], (here) => here.listIssueWakeups(issueId)),
  )

/** The request fields that restart a rule that has ended. */
export interface WakeupRearm {
  rearm: true
  /** The new time of a rule of kind "at". */
  at?: string
}

export const useEnableIssueWakeup = (ws: string, issueId: string) =>
  useIssueWakeupMutation(ws, issueId, ({ id, ...input }: { id: string; revision: number } & Partial<WakeupRearm>) =>
    api.enableIssueWakeup(issueId, id, input),
  )

export const useDisableIssueWakeup = (ws: string, issueId: string) =>
  useIssueWakeupMutation(ws, issueId, (id: string) => api.disableIssueWakeup(issueId, id))

export const useTriggerIssueWakeup = (ws: string, issueId: string) =>
  useIssueWakeupMutation(ws, issueId, (id: string) => {
    const here = api.here()
    return createOnce({
      key: `wakeup ${id}`,
      send: () => here.triggerIssueWakeup(issueId, id),
      findSame: () => here.listIssueWakeupRuns(issueId, id),
    })
  })

export const useDeleteIssueWakeup = (ws: string, issueId: string) =>
  useIssueWakeupMutation(ws, issueId, (id: string) => api.deleteIssueWakeup(issueId, id))

interface WakeupRow {
  id: string
  issue_id: string
}

/** Disables each rule, even if another one fails. `failed` contains the ids of those that are still enabled. */
async function disableWakeups(rows: readonly WakeupRow[]): Promise<{ failed: string[]; succeeded: number }> {
  const failed: string[] = []
  for (const row of rows) {
    try {
      await api.disableIssueWakeup(row.issue_id, row.id)
    } catch {
      failed.push(row.id)
    }
  }
  return { failed, succeeded: rows.length - failed.length }
}

export const useDisableWorkspaceWakeups = (ws: string) =>
  useWakeupMutation('', disableWakeups, (rows) => [
    ...[wakeupKeys.workspace, wakeupKeys.issues, wakeupKeys.summaries, wakeupKeys.paused, wakeupKeys.counts].map(
      (family) => family(ws),
    ),
    ...[...new Set(rows.map(({ issue_id }) => issue_id))].map(issueKeys.tasks),
  ])

const issueWakeupFamilies = (ws: string, issueId: string): QueryKey[] => [
  wakeupKeys.workspace(ws),
  wakeupKeys.issue(ws, issueId),
  wakeupKeys.summaries(ws),
  wakeupKeys.paused(ws),
  wakeupKeys.counts(ws),
  wakeupKeys.runs(ws, issueId),
  issueKeys.tasks(issueId),
]
