import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import {
  parseRuntimeAccessRevocationPlan,
  runtimeAccessScope,
  type RuntimeAccessRevocationPlan,
  type RuntimeAccessScope,
} from '@quorvel/core/runtimes/runtime-access.ts'
import { useUpdateRuntime } from '@quorvel/core/runtimes/runtime-mutations.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { memberListOptions } from '@quorvel/core/workspace/members.ts'
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { toast } from 'sonner'
import { useFailureToast } from '../../platform/use-failure-toast.ts'
import { RevokeRuntimeAccessDialog } from './revoke-runtime-access-dialog.tsx'

const nobody: never[] = []

interface Revocation {
  plan: RuntimeAccessRevocationPlan
  sharedWith: string[]
}

/** Lets the owner of a runtime change who may use it. Render `revokeDialog`, which asks for confirmation before others lose access. */
export function useRuntimeAccess(runtime: AgentRuntime) {
  const { t } = useT('runtimes')
  const ws = useWorkspaceId()
  const showFailure = useFailureToast()
  const { data: members = nobody } = useQuery(memberListOptions(ws))
  const { mutateAsync: update, isPending: saving } = useUpdateRuntime(ws)
  const [revocation, setRevocation] = useState<Revocation>()
  const [isRevoking, setRevoking] = useState(false)
  const persisted: readonly string[] = runtime.shared_with ?? nobody

  async function apply(scope: RuntimeAccessScope, sharedWith: string[], onApplied?: () => void) {
    const visibility = scope === 'public' ? 'public' : 'private'
    try {
      await update({ runtimeId: runtime.id, patch: { visibility, shared_with: sharedWith } })
    } catch (error) {
      const plan = parseRuntimeAccessRevocationPlan(error)
      if (!plan) {
        showFailure(
          error,
          t(($) => $.detail.visibility_toast_failed),
        )
        return
      }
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
    recipients: members.filter(({ user_id }) => persisted.includes(user_id)),
    candidates: members.filter(({ user_id }) => user_id !== runtime.owner_id),
    saving,
    disabled: saving || isRevoking,
    apply: (...change: Parameters<typeof apply>) => void apply(...change),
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
