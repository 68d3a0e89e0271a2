import { useQueryClient, type QueryKey } from '@tanstack/react-query'
import { ApiError } from '../api/api-error.ts'
import { api } from '../api/client.ts'
import type { AutopilotInput, AutopilotTriggerInput } from '../api/endpoints/autopilots.ts'
import { endEntry, inRefreshBatch, interruptFetches, refresh, writeEntry } from '../cache/entries.ts'
import { beginEntryWrite } from '../cache/entry-write.ts'
import { omit } from '../lib/omit.ts'
import { useWorkspaceMutation } from '../platform/use-workspace-mutation.ts'
import { useWorkspaceId } from '../platform/workspace-identity.ts'
import { withAdded, withoutEntry } from '../cache/counted-list.ts'
import type { AutopilotDetail, AutopilotList } from './autopilot-queries.ts'
import { autopilotKeys } from './keys.ts'

// None of these tells the person of a failure: that is the caller's part.

export function useCreateAutopilot() {
  const client = useQueryClient()
  const list = autopilotKeys.list(useWorkspaceId())
  return useWorkspaceMutation({
    mutationFn: (fields: AutopilotInput) => api.createAutopilot(fields),
    onSuccess: (created) => writeEntry<AutopilotList>(client, list, (held) => withAdded(held, 'autopilots', created)),
    onSettled: () => refresh(client, list),
  })
}

export interface AutopilotChange extends AutopilotInput {
  id: string
}

/** Shows at once, except for subscribers. */
export function useUpdateAutopilot() {
  const client = useQueryClient()
  const ws = useWorkspaceId()
  return useWorkspaceMutation({
    mutationFn: ({ id, ...fields }: AutopilotChange) => api.updateAutopilot(id, fields),
    onMutate({ id, ...fields }) {
      const shown = omit(fields, ['subscribers'])
      return [
        beginEntryWrite<AutopilotDetail>(
          client,
          autopilotKeys.detail(ws, id),
          (held) => held && { ...held, autopilot: { ...held.autopilot, ...shown } },
        ),
        beginEntryWrite<AutopilotList>(
          client,
          autopilotKeys.list(ws),
          (held) =>
            held && {
              ...held,
              autopilots: held.autopilots.map((autopilot) =>
                autopilot.id === id ? { ...autopilot, ...shown } : autopilot,
              ),
            },
        ),
      ]
    },
    onError: (_error, _change, writes) => writes?.forEach((write) => write.undo()),
    onSettled: (_answer, _error, _change, writes) => writes?.forEach((write) => write.end()),
  })
}

/** The list loses it at once. A page that shows it keeps its record until the server has agreed. */
export function useDeleteAutopilot() {
  const client = useQueryClient()
  const ws = useWorkspaceId()
  return useWorkspaceMutation({
    mutationFn: (id: string) => api.deleteAutopilot(id),
    onMutate(id) {
      client.removeQueries({ queryKey: autopilotKeys.detail(ws, id), type: 'inactive' })
      return beginEntryWrite<AutopilotList>(client, autopilotKeys.list(ws), (held) =>
        withoutEntry(held, 'autopilots', id),
      )
    },
    onSuccess(_answer, id) {
      const detail = autopilotKeys.detail(ws, id)
      interruptFetches(client, [detail]) // an answer on its way may still hold it
      endEntry(client, detail, new ApiError('The autopilot was deleted', 404, 'Not Found'))
    },
    onError: (_error, _id, write) => write?.undo(),
    onSettled: (_answer, _error, _id, write) => write?.end(),
  })
}

interface OfAutopilot {
  autopilotId: string
}

/** A write that shows once these entries have been read again, whether it succeeded or not. */
function useAutopilotWrite<Variables, Answer>(
  mutationFn: (variables: Variables) => Promise<Answer>,
  entriesOf: (ws: string, variables: Variables) => QueryKey[],
) {
  const client = useQueryClient()
  const ws = useWorkspaceId()
  return useWorkspaceMutation({
    mutationFn,
    onSettled(_answer: Answer | undefined, _error, variables: Variables) {
      const entries = entriesOf(ws, variables)
      inRefreshBatch(client, () => entries.forEach((entry) => refresh(client, entry)), { atOnce: true })
    },
  })
}

const detailOf = (ws: string, { autopilotId }: OfAutopilot) => [autopilotKeys.detail(ws, autopilotId)]

/** Runs an autopilot now. `useRunAutopilotNow` also tells the person what came of it. */
export const useTriggerAutopilot = () =>
  useAutopilotWrite(
    (id: string) => api.triggerAutopilot(id),
    (ws, id) => [autopilotKeys.runs(ws, id), autopilotKeys.detail(ws, id)],
  )

/** Stops a run that works without an issue. */
export const useStopAutopilotRun = () =>
  useAutopilotWrite(
    ({ taskId }: OfAutopilot & { taskId: string }) => api.cancelTaskById(taskId),
    (ws, { autopilotId }) => [autopilotKeys.runs(ws, autopilotId), autopilotKeys.detail(ws, autopilotId)],
  )

interface AccessChange extends OfAutopilot {
  userId: string
}

export const useGrantAutopilotAccess = () =>
  useAutopilotWrite(({ autopilotId, userId }: AccessChange) => api.grantAutopilotAccess(autopilotId, userId), detailOf)

export const useRevokeAutopilotAccess = () =>
  useAutopilotWrite(({ autopilotId, userId }: AccessChange) => api.revokeAutopilotAccess(autopilotId, userId), detailOf)

type NewTrigger = Parameters<typeof api.createAutopilotTrigger>[1]
interface OfTrigger extends OfAutopilot {
  triggerId: string
}

export const useCreateAutopilotTrigger = () =>
  useAutopilotWrite(
    ({ autopilotId, ...trigger }: OfAutopilot & NewTrigger) => api.createAutopilotTrigger(autopilotId, trigger),
    detailOf,
  )

export const useUpdateAutopilotTrigger = () =>
  useAutopilotWrite(
    ({ autopilotId, triggerId, ...fields }: OfTrigger & AutopilotTriggerInput) =>
      api.updateAutopilotTrigger(autopilotId, triggerId, fields),
    detailOf,
  )

export const useDeleteAutopilotTrigger = () =>
  useAutopilotWrite(
    ({ autopilotId, triggerId }: OfTrigger) => api.deleteAutopilotTrigger(autopilotId, triggerId),
    detailOf,
  )

/** The old address stops working. */
export const useRotateAutopilotTriggerWebhookToken = () =>
  useAutopilotWrite(
    ({ autopilotId, triggerId }: OfTrigger) => api.rotateAutopilotTriggerWebhookToken(autopilotId, triggerId),
    detailOf,
  )

export const useReplayAutopilotDelivery = () =>
  useAutopilotWrite(
    ({ autopilotId, deliveryId }: OfAutopilot & { deliveryId: string }) =>
      api.replayAutopilotDelivery(autopilotId, deliveryId),
    (ws, { autopilotId }) => [autopilotKeys.deliveries(ws, autopilotId), autopilotKeys.runs(ws, autopilotId)],
  )
