import { queryOptions, useQueryClient } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { useAuthStore } from '../auth/auth-store.ts'
import { interruptFetches, refresh, writeEntry } from '../cache/entries.ts'
import { beginEntryWrite } from '../cache/entry-write.ts'
import { overwrite, restoreOverwritten, type Overwritten } from '../cache/overwritten.ts'
import { useWorkspaceMutation } from '../platform/use-workspace-mutation.ts'
import { useWorkspaceId } from '../platform/workspace-identity.ts'
import type { Pin, PinnedItemType } from '../types/workspace.ts'
import { pinKeys } from './keys.ts'

/** The person's pins in their own order. Sends no request while nobody is signed in. */
export const pinListOptions = (ws: string, userId: string) =>
  queryOptions({
    queryKey: pinKeys.list(ws, userId),
    queryFn: () => api.listPins(),
    enabled: ws !== '' && userId !== '',
  })

const usePinListKey = () => pinKeys.list(useWorkspaceId(), useAuthStore((state) => state.user?.id) ?? '')

export function useCreatePin() {
  const cache = useQueryClient()
  const key = usePinListKey()
  return useWorkspaceMutation({
    mutationFn: (item: Pick<Pin, 'item_type' | 'item_id'>) => api.createPin(item),
    onSuccess: (created) =>
      writeEntry<Pin[]>(cache, key, (held = []) =>
        // The server returns the existing pin for an item that is already pinned.
        held.some(({ id }) => id === created.id) ? held : [...held, created],
      ),
    onSettled: () => refresh(cache, key),
  })
}

/** Removes a pin. Expects the pinned item, not the id of the pin. */
export function useDeletePin() {
  const cache = useQueryClient()
  const key = usePinListKey()
  return useWorkspaceMutation({
    mutationFn: ({ itemType, itemId }: { itemType: PinnedItemType; itemId: string }) => api.deletePin(itemType, itemId),
    onMutate: ({ itemType, itemId }) =>
      beginEntryWrite<Pin[]>(cache, key, (held) =>
        held?.filter(({ item_type, item_id }) => item_type !== itemType || item_id !== itemId),
      ),
    onError: (_error, _item, write) => write?.undo(),
    onSettled: (_answer, _error, _item, write) => write?.end(),
  })
}

/** Saves the order of the pins. Expects all pins in their new order. */
export function useReorderPins() {
  const cache = useQueryClient()
  const key = usePinListKey()
  return useWorkspaceMutation({
    mutationFn: (pins: readonly Pin[]) =>
      api.reorderPins({ items: pins.map(({ id }, index) => ({ id, position: index + 1 })) }),
    onMutate(pins) {
      const reads = interruptFetches(cache, [key])
      const remembered: Overwritten[] = []
      overwrite(cache, key, pins, remembered)
      return { undo: () => restoreOverwritten(cache, remembered), resumeReads: () => reads.resume() }
    },
    onError: (_error, _pins, write) => write?.undo(),
    // The cached list already has the new order, so only cancelled fetches are restarted.
    onSettled: (_answer, _error, _pins, write) => write?.resumeReads(),
  })
}
