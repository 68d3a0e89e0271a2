import { useMutation, useQueryClient } from '@tanstack/react-query'
import { useCallback } from 'react'
import { api } from '../../api/client.ts'
import type { IssueViewPreference } from '../../api/endpoints/views.ts'
import { beginEntryWrite } from '../../cache/entry-write.ts'
import { mergeEdit, mergeSet } from '../../drafts/merge-edit.ts'
import { getRequestWorkspace } from '../../platform/workspace-identity.ts'
import { readTexts } from '../filters/filter-fields.ts'
import { issueViewPrefKeys, type IssueViewPrefScope } from '../side-keys.ts'

export const EMPTY_VIEW_BAR_PREFS = { hidden: [] as string[], order: [] as string[] }

interface Save {
  /** The workspace at the time of the call. The window may show another one when a queued save is sent. */
  ws: string
  slug: string | null
  prefs: Record<string, unknown>
  /** The cached document before the change. */
  base: Record<string, unknown>
}

/** Lists of ids keep what another device has added and removed, in the order of this one. */
function mergePrefs(base: Save['prefs'], mine: Save['prefs'], theirs: Save['prefs']): Save['prefs'] {
  const merged = { ...mergeEdit(base, mine, theirs) }
  for (const name of ['order', 'hidden']) {
    const [before, own, others] = [base, mine, theirs].map((prefs) => readTexts(prefs[name]))
    if (!before || !own || !others) continue
    const ids = mergeSet(before, own, others)
    merged[name] = [...new Set([...own.filter((id) => ids.includes(id)), ...ids])]
  }
  return merged
}

/** Returns `save`, which expects the whole document. Load the stored one before the first change. */
export function useUpdateIssueViewPreference(ws: string, scope: IssueViewPrefScope) {
  const cache = useQueryClient()
  const mutationKey = issueViewPrefKeys.scope(ws, scope)
  const { mutate } = useMutation({
    mutationKey,
    // Saves run one after another, so that the latest document is stored last.
    scope: { id: mutationKey.join(':') },
    async mutationFn({ prefs, base, slug }: Save) {
      // No event tells what the person has saved on another device, and the request replaces the whole document.
      const stored = await api.getIssueViewPreference(scope, slug)
      const merged = stored.updated_at ? mergePrefs(base, prefs, stored.prefs) : prefs
      return api.putIssueViewPreference({ ...scope, prefs: merged }, slug)
    },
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
  return useCallback(
    (prefs: Save['prefs']) => {
      const held = cache.getQueryData<IssueViewPreference>(issueViewPrefKeys.scope(ws, scope))
      mutate({ ws, slug: getRequestWorkspace().slug, prefs, base: held?.prefs ?? {} })
    },
    [cache, mutate, scope, ws],
  )
}
