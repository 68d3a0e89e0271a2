import { useWorkspaceList } from '@quorvel/views/workspace/use-workspace-list.ts'
import { lazyComponent } from '@quorvel/core/lib/lazy-component.tsx'
import { workspaceScoped } from '@quorvel/core/paths/workspace-paths.ts'
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { usePageQuestion } from '@quorvel/ui/hooks/use-discard-question.tsx'
import { useNavigationActions } from '@quorvel/views/navigation/navigation-context.tsx'
import type { OnboardingDestination } from '@quorvel/views/onboarding/onboarding-flow.tsx'
import { useLocalRuntimesPending } from '@quorvel/views/platform/local-daemon-status.ts'
import { FadePresence } from '../shell/fade-presence.tsx'
import { useWindowOverlayStore, type WindowOverlayState } from './window-overlay-store.ts'

const InvitationsPage = lazyComponent(async () => ({
  default: (await import('@quorvel/views/onboarding/invitations-page.tsx')).InvitationsPage,
}))
const OnboardingFlow = lazyComponent(async () => ({
  default: (await import('@quorvel/views/onboarding/onboarding-flow.tsx')).OnboardingFlow,
}))

export function WindowOverlay() {
  const overlay = useWindowOverlayStore((state) => state.overlay)
  const { attach, question } = usePageQuestion()
  return (
    <FadePresence value={overlay} className="fixed inset-0 z-40 overflow-y-auto bg-page-canvas">
      {(shown) => (
        <div ref={attach} className="contents">
          <WindowOverlayInner overlay={shown} />
          {question}
        </div>
      )}
    </FadePresence>
  )
}

const close = () => useWindowOverlayStore.getState().close()

function pageFor(workspace: Workspace, destination: OnboardingDestination | undefined): string {
  const paths = workspaceScoped(workspace.slug)
  if (destination?.kind === 'chat') return paths.chatSession(destination.sessionId)
  return destination ? paths.issueDetail(destination.issueRef) : paths.issues()
}

async function restartDaemon() {
  const answer = await window.daemonAPI?.restart()
  if (answer && !answer.success) throw new Error(answer.error)
}

function WindowOverlayInner({ overlay }: { overlay: WindowOverlayState }) {
  const { push } = useNavigationActions()
  const { workspaces } = useWorkspaceList()
  const runtimesPending = useLocalRuntimesPending()
  // Without a workspace there is no page behind the overlay to go back to.
  const onBack = workspaces.length > 0 ? close : undefined

  if (overlay.type === 'invitations') return <InvitationsPage invitationId={overlay.invitationId} onBack={onBack} />
  const isFirstRun = overlay.type === 'onboarding'
  return (
    <OnboardingFlow
      mode={isFirstRun ? 'first_run' : 'new_workspace'}
      onCancel={isFirstRun ? undefined : onBack}
      onRuntimeRefresh={restartDaemon}
      runtimesPending={runtimesPending}
      onComplete={(workspace, destination) => {
        close()
        push(pageFor(workspace, destination))
      }}
    />
  )
}
