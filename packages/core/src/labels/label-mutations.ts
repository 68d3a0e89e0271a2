import { useWorkspaceMutation } from '../platform/use-workspace-mutation.ts'
import { useQueryClient, type QueryClient } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { createListed } from '../api/create-listed.ts'
import type { LabelInput, LabelledResource } from '../api/endpoints/labels.ts'
import { refresh, writeEntry } from '../cache/entries.ts'
import { beginEntryWrite } from '../cache/entry-write.ts'
import { issueKeys } from '../issues/keys.ts'
import { omit } from '../lib/omit.ts'
import { useWorkspaceId } from '../platform/workspace-identity.ts'
import type { WorkspaceLabel } from '../types/issue.ts'
import { workspaceKeys } from '../workspace/keys.ts'
import { labelKeys, type LabelCatalog } from './keys.ts'
import type { LabelList } from './label-queries.ts'

export type NewLabel = LabelInput & Pick<WorkspaceLabel, 'name' | 'color' | 'resource_type'>

export function useCreateLabel() {
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  return useWorkspaceMutation({
    mutationFn: (label: NewLabel) =>
      createListed(
        'createLabel',
        [label],
        async (here) => (await here.listLabels(label.resource_type ?? 'issue')).labels,
      ),
    onSuccess: (created, { resource_type }) =>
      // So that pickers offer the new label immediately.
      writeEntry<LabelList>(cache, labelKeys.list(ws, created.resource_type ?? resource_type), (held) =>
        !held || held.labels.some(({ id }) => id === created.id)
          ? held
          : { labels: [...held.labels, created], total: held.total + 1 },
      ),
    onSettled: () => refresh(cache, labelKeys.all(ws)),
  })
}

/** Issues and skills hold copies of their labels, which need a refetch. */
function refreshLabelled(cache: QueryClient, ws: string): void {
  refresh(cache, labelKeys.all(ws))
  refresh(cache, issueKeys.all(ws))
  refresh(cache, workspaceKeys.skills(ws))
}

export interface LabelChange extends LabelInput {
  id: string
  resource_type?: LabelCatalog
}

export function useUpdateLabel() {
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  return useWorkspaceMutation({
    mutationFn: ({ id, ...change }: LabelChange) => api.updateLabel(id, omit(change, ['resource_type'])),
    onMutate: ({ id, resource_type, ...fields }) =>
      beginEntryWrite<LabelList>(
        cache,
        labelKeys.list(ws, resource_type),
        (held) =>
          held && { ...held, labels: held.labels.map((label) => (label.id === id ? { ...label, ...fields } : label)) },
      ),
    onError: (_error, _label, write) => write?.undo(),
    onSettled(_answer, _error, _label, write) {
      write?.end()
      refreshLabelled(cache, ws)
    },
  })
}

/** A plain id means an issue label. */
export type LabelToDelete = string | { id: string; resource_type?: LabelCatalog }

const named = (label: LabelToDelete) => (typeof label === 'string' ? { id: label } : label)

export function useDeleteLabel() {
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  return useWorkspaceMutation({
    mutationFn: (label: LabelToDelete) => api.deleteLabel(named(label).id),
    onMutate(label) {
      const { id, resource_type }: { id: string; resource_type?: LabelCatalog } = named(label)
      return beginEntryWrite<LabelList>(cache, labelKeys.list(ws, resource_type), (held) => {
        if (!held?.labels.some((other) => other.id === id)) return held
        return { labels: held.labels.filter((other) => other.id !== id), total: held.total - 1 }
      })
    },
    onError: (_error, _label, write) => write?.undo(),
    onSettled(_answer, _error, _label, write) {
      write?.end()
      refreshLabelled(cache, ws)
    },
  })
}

function useResourceLabelWrite(
  type: LabelledResource,
  id: string,
  write: (type: LabelledResource, id: string, labelId: string) => Promise<{ labels: WorkspaceLabel[] }>,
) {
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  return useWorkspaceMutation(
    {
      mutationFn: (labelId: string) => write(type, id, labelId),
      onSuccess: (answer) => writeEntry(cache, labelKeys.byResource(ws, type, id), answer),
      onSettled() {
        refresh(cache, labelKeys.all(ws))
        refresh(cache, type === 'agent' ? workspaceKeys.agents(ws) : workspaceKeys.skills(ws))
      },
    },
    id,
  )
}

export const useAttachResourceLabel = (type: LabelledResource, id: string) =>
  useResourceLabelWrite(type, id, (...change) => api.attachLabelToResource(...change))

export const useDetachResourceLabel = (type: LabelledResource, id: string) =>
  useResourceLabelWrite(type, id, (...change) => api.detachLabelFromResource(...change))
