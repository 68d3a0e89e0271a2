/*
 * Moves a user through the onboarding steps and records how onboarding ended. `Flow` holds the
 * current step and the created workspace, and gives each step its data and callbacks. `useAnswers`
 * keeps the questionnaire and saves it at each change, while `useCompletion` turns the user's last
 * action into one of three endings: an existing workspace, a chat with the assistant, or a guide
 * issue. Each ending stores the completion on the server first and calls `onComplete` only when
 * that has succeeded, so after a failure the user stays on the step and can try again.
 */
import { api } from '@quorvel/core/api/client.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { duplicateIssueOf } from '@quorvel/core/issues/create/duplicate-issue.ts'
import { issueRouteRef } from '@quorvel/core/issues/refs/issue-ref.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { getOrsaOnboarding, pickContentLang, useBootstrapOrsa } from '@quorvel/core/onboarding/orsa.ts'
import {
  completeOnboarding,
  mergeQuestionnaire,
  saveQuestionnaire,
  type OnboardingQuestionnaire,
} from '@quorvel/core/onboarding/questionnaire.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import type { User } from '@quorvel/core/types/user.ts'
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { useRef, useState, type ReactNode } from 'react'
import { toast } from 'sonner'
import { useFailureToast } from '../platform/use-failure-toast.ts'
import { StepWorkspace } from './steps/step-workspace.tsx'
import { useWorkspaceFields } from '../workspace/use-workspace-fields.ts'
import { useWorkspaceList } from '../workspace/use-workspace-list.ts'
import { OnboardingLogoutButton } from './frame/onboarding-logout-button.tsx'
import { StepShell } from './frame/step-shell.tsx'
import { guideIssue } from './guide-issue.ts'
import { ONBOARDING_STEP_ORDER, type OnboardingStep } from './onboarding-steps.ts'
import { StepPlatformFork } from './runtime/step-platform-fork.tsx'
import { StepRuntimeConnect } from './runtime/step-runtime-connect.tsx'
import { StepAboutYou } from './steps/step-about-you.tsx'
import { StepWelcome } from './steps/step-welcome.tsx'

/** The page to open in the new workspace. */
export type OnboardingDestination = { kind: 'chat'; sessionId: string } | { kind: 'issue'; issueRef: string }

export interface OnboardingFlowProps {
  /** "new_workspace" skips the welcome and the questions, for a user who has finished onboarding before. */
  mode?: 'first_run' | 'new_workspace'
  /**
   * `destination` is absent when the user goes from the welcome step to a workspace that existed
   * before.
   */
  onComplete: (workspace: Workspace, destination?: OnboardingDestination) => void
  /**
   * Serves as the Back button of the workspace step in "new_workspace" mode. A first run ignores
   * it, since Back leads to the questions there.
   */
  onCancel?: (() => void) | undefined
  /** How to install the command-line tool. Only a browser passes it; it switches the flow to its web form. */
  runtimeInstructions?: ReactNode
  /** Restarts the local daemon, which then detects installed tools again. */
  onRuntimeRefresh?: (() => Promise<unknown>) | undefined
  /** Whether the local daemon is still detecting tools. */
  runtimesPending?: boolean
}

/** Leads a new user to a workspace. It ends in the assistant's first chat, or without a runtime in an issue that tells how to install one. */
export function OnboardingFlow(props: OnboardingFlowProps) {
  // The check has its own component so that `Flow` can rely on a user from its first render, when
  // `useAnswers` reads the saved questionnaire, and needs no early return before its hooks.
  const user = useAuthStore((state) => state.user)
  if (!user) throw new Error('OnboardingFlow requires an authenticated user')
  return <Flow {...props} user={user} />
}

function Flow({
  mode = 'first_run',
  onComplete,
  onCancel,
  runtimeInstructions,
  onRuntimeRefresh,
  runtimesPending = false,
  user,
}: OnboardingFlowProps & { user: User }) {
  const isFirstRun = mode === 'first_run'
  const [step, setStep] = useState<OnboardingStep>(isFirstRun ? 'welcome' : 'workspace')
  // Set once the workspace step reports a workspace. It then takes precedence over the first entry
  // of the list, so a user who goes back sees the workspace just chosen. The runtime step shows no
  // content without it.
  const [workspace, setWorkspace] = useState<Workspace>()
  const [isBusy, setBusy] = useState(false)
  // The later steps don't use the list, so it is not requested for them.
  const { workspaces } = useWorkspaceList({ enabled: step === 'welcome' || step === 'workspace' })
  const { answers, answer } = useAnswers(user)
  // Kept here, so that going back and forth doesn't clear them.
  const fields = useWorkspaceFields()
  const { skipToWorkspace, finish } = useCompletion({ user, workspace, answers, onComplete })

  // From "about_you" (index 0) this goes to "workspace" (index 1). After "runtime" the index is
  // past the end, `next` is undefined and the step stays; only `finish` leads on from there.
  const advance = () => {
    const next = ONBOARDING_STEP_ORDER[ONBOARDING_STEP_ORDER.findIndex((entry) => entry === step) + 1]
    if (next) setStep(next)
  }
  if (step === 'welcome') {
    // Undefined while the list is loading or empty, and the welcome step then gets no `onSkip`.
    const [first] = workspaces
    return (
      <div className="relative min-h-full">
        <OnboardingLogoutButton />
        <StepWelcome
          isWeb={runtimeInstructions !== undefined}
          onNext={() => setStep(ONBOARDING_STEP_ORDER[0])}
          onSkip={first && (() => skipToWorkspace(first))}
        />
      </div>
    )
  }

  // "welcome" has returned above, so `typeof step` covers just the other steps, and a step added
  // later must get an entry to compile. In "new_workspace" mode the runtime step has no way back,
  // because the workspace exists by then.
  const back: Record<typeof step, (() => void) | undefined> = {
    about_you: () => setStep('welcome'),
    workspace: isFirstRun ? () => setStep('about_you') : onCancel,
    runtime: isFirstRun ? () => setStep('workspace') : undefined,
  }
  return (
    <StepShell
      currentStep={step}
      onBack={back[step]}
      backDisabled={isBusy}
      onStepChange={isFirstRun ? setStep : undefined}
      chromeFooter={<OnboardingLogoutButton inline />}
    >
      {step === 'about_you' && (
        <StepAboutYou answers={answers} onChange={answer} onAdvance={advance} onSkip={advance} />
      )}
      {step === 'workspace' && (
        <StepWorkspace
          fields={fields}
          existing={workspace ?? (isFirstRun ? workspaces[0] : undefined)}
          onCreated={(next) => {
            // Must be set along with the step, because the runtime step needs the workspace's id
            // and slug.
            setWorkspace(next)
            advance()
          }}
          onBusyChange={setBusy}
        />
      )}
      {step === 'runtime' &&
        workspace &&
        (runtimeInstructions === undefined ? (
          <StepRuntimeConnect
            wsId={workspace.id}
            wsSlug={workspace.slug}
            onNext={finish}
            onRefresh={onRuntimeRefresh}
            runtimesPending={runtimesPending}
          />
        ) : (
          <StepPlatformFork
            wsId={workspace.id}
            wsSlug={workspace.slug}
            onNext={finish}
            cliInstructions={runtimeInstructions}
          />
        ))}
    </StepShell>
  )
}

/**
 * The saved questionnaire is read once, at the first render. Later changes of `user`, such as the
 * reply to a save, don't overwrite what the user is typing.
 */
function useAnswers(user: User) {
  const failureText = useFailureText()
  const [answers, setAnswers] = useState(() => mergeQuestionnaire(user.onboarding_questionnaire))
  // Enter in a text field can cause two changes before the next render, and the second must not drop the first.
  const latest = useRef(answers)
  const answer = (changes: Partial<OnboardingQuestionnaire>) => {
    // Replaces whole fields: `{ use_case: ['ship_code'] }` puts a new list in place of the old
    // one, so a caller passes the complete list. The ref changes at once, the state only with the
    // next render.
    latest.current = { ...latest.current, ...changes }
    setAnswers(latest.current)
    // Each keystroke saves all answers. Because of the `id`, a lost connection shows one toast and not one for each keystroke.
    saveQuestionnaire(latest.current).catch((error: unknown) =>
      toast.error(failureText(error), { id: 'unsaved-answers' }),
    )
  }
  return { answers, answer }
}

interface CompletionInput {
  user: User
  workspace: Workspace | undefined
  answers: OnboardingQuestionnaire
  onComplete: OnboardingFlowProps['onComplete']
}

/**
 * The endings share one order: first create what the user will see, then store the completion,
 * then call `onComplete`. Swapping the last two would let a user leave whose onboarding still
 * counts as unfinished.
 */
function useCompletion({ user, workspace, answers, onComplete }: CompletionInput) {
  const { t } = useT('onboarding')
  const language = pickContentLang(useLocale())
  const showFailure = useFailureToast()
  // Hooks can't be skipped, so this one also runs before there is a workspace. `finish` returns
  // early in that case and the mutation isn't started.
  const { mutateAsync: bootstrap } = useBootstrapOrsa(workspace?.id ?? '')
  /** Kept when only the completion failed, so that a retry doesn't create a second guide. */
  const guide = useRef<{ workspaceId: string; issueRef: string }>(undefined)
  const report = (error: unknown, name: 'skip_failed' | 'orsa_setup_failed') =>
    showFailure(
      error,
      t(($) => $.errors[name]),
    )

  // Creates nothing, so a failed try needs no cleaning up and can simply be repeated.
  const skipToWorkspace = async (first: Workspace) => {
    try {
      await completeOnboarding('skip_existing', first.id)
    } catch (error) {
      return report(error, 'skip_failed')
    }
    onComplete(first)
  }

  const startAssistant = async (home: Workspace, runtime: AgentRuntime, model: string | undefined) => {
    try {
      // Saves once more and waits for it, because a save during typing may have failed with
      // nothing but a toast. If this one fails too, no agent or chat is set up.
      await saveQuestionnaire(answers)
      const { chatSession } = await bootstrap({
        workspaceSlug: home.slug,
        runtimeId: runtime.id,
        ...(model && { model }),
        ...getOrsaOnboarding(language),
      })
      await completeOnboarding('full', home.id)
      onComplete(home, { kind: 'chat', sessionId: chatSession.id })
    } catch (error) {
      report(error, 'orsa_setup_failed')
      // Unlike the other endings, this one passes the error on after reporting it, so the step
      // that called `finish` can tell failure from success.
      throw error
    }
  }

  const openGuide = async (home: Workspace) => {
    // Compares workspaces, since a user can go back and choose another one. A guide made for the
    // first is of no use in the second, which gets its own.
    if (guide.current?.workspaceId !== home.id) {
      try {
        const issue = await api
          .createIssue(
            {
              ...guideIssue(language),
              status: 'in_progress',
              priority: 'high',
              assignee_type: 'member',
              assignee_id: user.id,
            },
            home.slug,
          )
          .catch((error: unknown) => {
            // The server can refuse the issue as a duplicate, for instance when the page was
            // reloaded after an earlier try and the ref is empty again. The issue that exists
            // already then serves as the guide.
            const existing = duplicateIssueOf(error)
            if (existing) return existing
            throw error
          })
        // Stored before the completion is tried, so that a failure there leaves the guide ready
        // for the next try.
        guide.current = { workspaceId: home.id, issueRef: issueRouteRef(issue) }
      } catch {
        // Leaves the ref as it was, so the next try creates the issue again. Onboarding isn't
        // marked complete without a guide to open.
        return void toast.error(t(($) => $.errors.guide_failed))
      }
    }
    try {
      await completeOnboarding('runtime_skipped', home.id)
    } catch (error) {
      return report(error, 'skip_failed')
    }
    onComplete(home, { kind: 'issue', issueRef: guide.current.issueRef })
  }

  // Both forms of the runtime step call this. With a runtime it sets the assistant up on it, and
  // without one it opens the guide.
  const finish = async (runtime?: AgentRuntime, model?: string) => {
    if (!workspace) return
    await (runtime ? startAssistant(workspace, runtime, model) : openGuide(workspace))
  }
  return { skipToWorkspace, finish }
}
