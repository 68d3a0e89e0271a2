import { useMutation, useQueryClient } from '@tanstack/react-query'
import { useCallback } from 'react'
import { api } from '../../api/client.ts'
import type { IssueViewPreference } from '../../api/endpoints/views.ts'
import { beginEntryWrite } from '../../cache/entry-write.ts'
import { getRequestWorkspace } from '../../platform/workspace-identity.ts'
import { issueViewPrefKeys, type IssueViewPrefScope } from '../side-keys.ts'

export const EMPTY_VIEW_BAR_PREFS = { hidden: [] as string[], order: [] as string[] }

interface Save {
  /** The workspace at the time of the call. The window may show another one when a queued save is sent. */
  ws: string
  slug: string | null
  prefs: Record<string, unknown>
}

/** Returns `save`, which expects the whole document. Load the stored one before the first change. */
export function useUpdateIssueViewPreference(ws: string, scope: IssueViewPrefScope) {
  const cache = useQueryClient()
  const mutationKey = issueViewPrefKeys.scope(ws, scope)
  const { mutate } = useMutation({
    mutationKey,
    // Saves run one after another, so that the latest document is stored last.
    scope: { id: mutationKey.join(':') },
    mutationFn: ({ prefs, slug }: Save) => api.putIssueViewPreference({ ...scope, prefs }, slug),
    onMutate: (save) =>
      beginEntryWrite<IssueViewPreference>(cache, issueViewPrefKeys.scope(save.ws, scope), (held) => ({
        scope_type: scope.scope_type,
        scope_id: scope.scope_id ?? null,
        // Without a timestamp the preference would count as never saved.
        updated_at: held?.updated_at || new Date().toISOString(),
        prefs: { ...EMPTY_VIEW_BAR_PREFS, ...save.prefs },
      })),
    onError: (_error, _save, write) => write?.undo(),
    onSettled: (_answer, _error, _save, write) => write?.end(),
  })
  return useCallback((prefs: Save['prefs']) => mutate({ ws, slug: getRequestWorkspace().slug, prefs }), [mutate, ws])
}
