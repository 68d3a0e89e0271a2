/*
 * Holds the state and the actions for changing who may use a runtime. Both apply and share end in
 * change, which first tries a plain update. If the server refuses with a revocation plan, the plan
 * and the intended recipients are stored and the returned dialog opens to complete the change.
 * Until that dialog closes, disabled stays true, so no second change is started from the editor.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import {
  parseRuntimeAccessRevocationPlan,
  runtimeAccessScope,
  type RuntimeAccessRevocationPlan,
  type RuntimeAccessScope,
} from '@quorvel/core/runtimes/runtime-access.ts'
import { runtimeListOptions } from '@quorvel/core/runtimes/runtime-list.ts'
import { useUpdateRuntime } from '@quorvel/core/runtimes/runtime-mutations.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { memberListOptions } from '@quorvel/core/workspace/members.ts'
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'
import { toast } from 'sonner'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { RevokeRuntimeAccessDialog } from './revoke-runtime-access-dialog.tsx'

/**
 * One shared array keeps the fallback identical between renders. As never[] it fits both the
 * member list and the list of ids.
 */
const nobody: never[] = []

interface Revocation {
  plan: RuntimeAccessRevocationPlan
  sharedWith: readonly string[]
}

/** Lets the owner of a runtime change who may use it. Render `revokeDialog`, which asks for confirmation before others lose access. */
export function useRuntimeAccess(runtime: AgentRuntime) {
  const { t } = useT('runtimes')
  const ws = useWorkspaceId()
  const report = useReportedChange()
  const { data: members = nobody } = useQuery(memberListOptions(ws))
  const { mutateAsync: update, isPending: saving } = useUpdateRuntime(ws)
  // Kept apart from isRevoking, so closing the dialog does not discard its plan and the dialog
  // stays mounted with its content.
  const [revocation, setRevocation] = useState<Revocation>()
  const [isRevoking, setRevoking] = useState(false)
  const client = useQueryClient()
  const persisted: readonly string[] = runtime.shared_with ?? nobody
  /** Asks the server who has access now, because no event tells when access was withdrawn. */
  const readPersisted = async () => {
    // A staleTime of 0 overrides the one from the shared options, so a cached list is not accepted
    // as the answer.
    const runtimes = await client.fetchQuery({ ...runtimeListOptions(ws), staleTime: 0 })
    return runtimes.find(({ id }) => id === runtime.id)?.shared_with ?? persisted
  }

  // Resolves when the update is applied and also when a confirmation is needed; it rejects on
  // other errors. onApplied runs in the first two cases, but the success toast appears in the
  // first alone.
  async function change(scope: RuntimeAccessScope, sharedWith: readonly string[], onApplied?: () => void) {
    // "members" is not a visibility of its own. It is sent as private plus ids: members with a and
    // b becomes private with [a, b], while the "private" scope becomes private with an empty list.
    const visibility = scope === 'public' ? 'public' : 'private'
    try {
      await update({ runtimeId: runtime.id, patch: { visibility, shared_with: [...sharedWith] } })
    } catch (error) {
      const plan = parseRuntimeAccessRevocationPlan(error)
      if (!plan) throw error
      // Runs before the dialog opens, so that the member picker closes first.
      onApplied?.()
      setRevocation({ plan, sharedWith })
      setRevoking(true)
      return
    }
    onApplied?.()
    toast.success(
      t(($) => $.detail.visibility_toast_updated, { visibility: t(($) => $.detail.visibility_label[scope]) }),
    )
  }

  return {
    current: runtimeAccessScope(runtime),
    persisted,
    readPersisted,
    recipients: members.filter(({ user_id }) => persisted.includes(user_id)),
    candidates: members.filter(({ user_id }) => user_id !== runtime.owner_id),
    disabled: saving || isRevoking,
    // The empty list means that switching to "private" or "public" drops the members selected
    // earlier.
    apply: (scope: Exclude<RuntimeAccessScope, 'members'>) =>
      void report(
        () => change(scope, []),
        t(($) => $.detail.visibility_toast_failed),
      ),
    /** Rejects if the request fails. */
    share: (userIds: readonly string[], onApplied: () => void) => change('members', userIds, onApplied),
    revokeDialog: revocation && (
      <RevokeRuntimeAccessDialog
        open={isRevoking}
        onOpenChange={setRevoking}
        runtime={runtime}
        wsId={ws}
        initialPlan={revocation.plan}
        sharedWith={revocation.sharedWith}
      />
    ),
  }
}

export type RuntimeAccess = ReturnType<typeof useRuntimeAccess>
