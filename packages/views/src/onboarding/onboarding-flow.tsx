import { api } from '@quorvel/core/api/client.ts'
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { useLogout } from '@quorvel/core/auth/use-logout.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { ArrowLeft } from 'lucide-react'
import { useState } from 'react'
import { DragStrip } from '../platform/drag-strip.tsx'
import { StepWorkspace } from '../workspace/step-workspace.tsx'
import { useWorkspaceList } from '../workspace/use-workspace-list.ts'

/** What to open first in a workspace that was just set up. */
export type OnboardingDestination = { kind: 'chat'; sessionId: string } | { kind: 'issue'; issueRef: string }

interface OnboardingFlowProps {
  mode?: 'first_run' | 'new_workspace'
  onComplete: (workspace?: Workspace, destination?: OnboardingDestination) => void
  onCancel?: (() => void) | undefined
  onRuntimeRefresh?: () => Promise<unknown>
}

/** Leads to a workspace that is ready to use. */
// placeholder: the welcome, the questions, and the first runtime with its agent
export function OnboardingFlow({ mode = 'first_run', onComplete, onCancel }: OnboardingFlowProps) {
  const { t } = useT('onboarding')
  const signOut = useLogout()
  const [isBusy, setBusy] = useState(false)
  const { workspaces } = useWorkspaceList()
  const existing = mode === 'first_run' ? workspaces[0] : undefined

  const finish = async (workspace: Workspace) => {
    if (mode === 'first_run') {
      try {
        const user = await api.markOnboardingComplete({
          completion_path: workspace === existing ? 'skip_existing' : 'runtime_skipped',
          workspace_id: workspace.id,
        })
        useAuthStore.getState().setUser(user)
      } catch {
        // The workspace is there. The next start asks once more, and offers it.
      }
    }
    onComplete(workspace)
  }
  return (
    <div className="flex min-h-full flex-col">
      <DragStrip />
      <div className="flex items-center justify-between px-6">
        {onCancel ? (
          <Button variant="ghost" disabled={isBusy} onClick={onCancel}>
            <ArrowLeft />
            {t(($) => $.common.back)}
          </Button>
        ) : (
          <span />
        )}
        <Button variant="ghost" disabled={isBusy} onClick={signOut}>
          {t(($) => $.common.sign_out)}
        </Button>
      </div>
      <main className="m-auto flex w-full max-w-md flex-col px-6 py-10">
        <StepWorkspace existing={existing} onCreated={(workspace) => void finish(workspace)} onBusyChange={setBusy} />
      </main>
    </div>
  )
}
