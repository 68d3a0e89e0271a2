/*
 * Shows the form step of agent creation, or goes back to the runtime step when the URL names
 * neither a runtime nor an agent to copy. The page reads the URL and mounts a form whose hooks all
 * work on one draft: it is seeded, possibly replaced by a stored draft, edited, and finally
 * submitted. Changes by the person go through a wrapper that turns on saving, while seeding and
 * automatic changes set the draft directly. Instead of submitting, the person can move the draft
 * into a builder chat.
 */
import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import type { AgentDraft } from '@quorvel/core/agents/builder/agent-draft.ts'
import { saveBuilderDraft } from '@quorvel/core/agents/builder/builder-sessions.ts'
import { useManualAgentDraftStore } from '@quorvel/core/agents/builder/manual-draft-store.ts'
import { toStoredAgentDraft } from '@quorvel/core/agents/builder/stored-agent-draft.ts'
import { agentBuilderSessionKeys } from '@quorvel/core/agents/keys.ts'
import { api } from '@quorvel/core/api/client.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { refresh } from '@quorvel/core/cache/entries.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { runtimeDisplayLabel } from '@quorvel/core/runtimes/runtime-labels.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Notice } from '@quorvel/ui/components/notice.tsx'
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { MessageCircle, TriangleAlert } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { useNavigation, useNavigationActions } from '../../../navigation/navigation-context.tsx'
import { useBackOrReplace } from '../../../navigation/use-back-or-replace.ts'
import { createPathWithParams, withSquadParam } from '../create-path.ts'
import { AgentCreateShell } from '../shell/agent-create-shell.tsx'
import { CreateAgentFooter } from '../shell/create-flow-footer.tsx'
import { AgentConfigurationPanel } from './agent-configuration-panel.tsx'
import { RuntimeSummaryCard } from './runtime-summary-card.tsx'
import { useCreateAgentForm } from './use-create-agent-form.ts'
import { useCreateAgentSubmit } from './use-create-agent-submit.ts'
import { useDuplicateDraftSeed, useManualDraftSync } from './use-manual-draft.ts'

/** The second step of creating an agent: a form that is either empty or contains a copy of another agent. */
export function ManualCreateAgentPage() {
  const { pathname, searchParams, replace } = useNavigation()
  const paths = useWorkspacePaths()
  const squadId = searchParams.get('squad')
  const duplicateId = searchParams.get('duplicate')
  // A copy ignores the runtime in the URL, so with both parameters present this is null and the
  // runtime comes from seeding.
  const runtimeId = duplicateId ? null : searchParams.get('runtime')
  // Without a runtime, the user is sent back to the first step. The path is checked, because during navigation this
  // page is still mounted with the URL of the next one.
  const isLost = pathname === paths.newAgentManual() && !duplicateId && !runtimeId
  // An effect event sees the current squad and paths without making them dependencies, so the
  // redirect runs when isLost turns true and not whenever those values change.
  const chooseRuntime = useEffectEvent(() => replace(withSquadParam(paths.newAgent(), squadId)))
  useEffect(() => {
    if (isLost) chooseRuntime()
  }, [isLost])
  // Nothing is rendered until the redirect takes effect, so the form never mounts without a
  // runtime or an agent to copy.
  if (isLost) return null
  // The key remounts the form when another agent is copied, which resets the draft and the seeded,
  // restored and edited flags. Without it, the values of the first copy would remain.
  return <ManualForm key={duplicateId ?? ''} {...{ squadId, duplicateId, runtimeId }} />
}

interface ManualFormProps {
  squadId: string | null
  /** The id of the agent to copy. */
  duplicateId: string | null
  /** The id of the runtime that was selected in the previous step. */
  runtimeId: string | null
}

function ManualForm({ squadId, duplicateId, runtimeId }: ManualFormProps) {
  const { t } = useT('agents')
  const ws = useWorkspaceId()
  const paths = useWorkspacePaths()
  const { push, replace } = useNavigationActions()
  const backOrReplace = useBackOrReplace()
  const isCopy = duplicateId !== null
  // The seed is ready at once because the id comes from the URL. For a copy the id is empty, so
  // the form takes the first usable runtime until seeding replaces the whole draft.
  const form = useCreateAgentForm({ runtimeSeed: { ready: true, runtimeId: runtimeId ?? '' } })
  const { draft, setDraft, selectedRuntime, usableRuntimes } = form
  const { data: source } = useQuery({
    ...agentListOptions(ws),
    enabled: isCopy,
    // If the agent isn't in the list, the source stays undefined and the copy is never seeded, so
    // its draft is neither restored nor saved. For a new agent the id is null and matches nothing,
    // even if agents are cached.
    select: (agents) => agents.find(({ id }) => id === duplicateId),
  })

  const [hasRuntimeReset, setRuntimeReset] = useState(false)
  // This has to come before the draft sync, which waits for isSeeded. Seeding also waits until the
  // runtimes have settled, because it has to decide whether the copy can keep the agent's runtime.
  const isSeeded = useDuplicateDraftSeed({
    source,
    runtimesSettled: form.runtimesSettled,
    runtimes: form.runtimes,
    currentUserId: form.currentUserId,
    fallbackRuntimeId: usableRuntimes[0]?.id ?? '',
    nameSuffix: t(($) => $.create_dialog.duplicate_copy_suffix),
    // Called during rendering, so it may only set state of this component. It bypasses edit,
    // because an untouched copy must not be saved.
    onSeed: (seeded, runtimeReset) => {
      setRuntimeReset(runtimeReset)
      setDraft(seeded)
    },
  })
  const [isEdited, setEdited] = useState(false)
  // For changes made by the person. The flag is never reset while the form is mounted, so from the
  // first edit on, each new draft is stored.
  const edit = (next: AgentDraft) => {
    setEdited(true)
    setDraft(next)
  }
  // A new agent can restore its stored draft at once. A copy waits for the seed, so that the
  // stored draft replaces the fresh copy and not the other way round.
  useManualDraftSync({ duplicateId, draft, setDraft, ready: !isCopy || isSeeded, isEdited, runtimeId })

  // React calls the initializer once and keeps the function it returns, so the accessor obtained
  // on the first render is the one used after creation.
  const [getDrafts] = useState(useManualAgentDraftStore.here)
  const submit = useCreateAgentSubmit({
    draft,
    runtimeId: selectedRuntime?.id,
    runtimeProvider: selectedRuntime?.provider,
    squadId,
    duplicateSource: source,
    // Runs only after the agent exists, so a failed creation keeps the stored draft.
    onCreated: () => getDrafts().clearManualDraftForOwner(duplicateId),
  })
  // The draft's runtime has priority over the one in the URL, because a restored or edited draft
  // may hold a different one. An empty id falls back to the URL.
  const changeRuntime = () =>
    replace(createPathWithParams(paths.newAgent(), { squad: squadId, runtime: draft.runtimeId || runtimeId }))
  // A copy can be started from several places, so it goes back if possible. A new agent goes to
  // its squad, or to the agent list without one.
  const leave = () => {
    if (isCopy) backOrReplace(paths.agents())
    else push(squadId ? paths.squadDetail(squadId) : paths.agents())
  }
  const builder = useBuilderStart(draft, squadId)
  // Without a selected runtime the mode check passes, but the status check fails, so the button is
  // hidden. This also guarantees that the click handler has a runtime id.
  const canAskBuilder = !isCopy && selectedRuntime?.runtime_mode !== 'cloud' && selectedRuntime?.status === 'online'
  return (
    <AgentCreateShell
      title={
        source
          ? t(($) => $.creation_studio.duplicate_title, { name: source.name })
          : squadId
            ? t(($) => $.creation_studio.squad_title)
            : t(($) => $.creation_studio.title)
      }
      step={t(($) => $.creation_studio.steps.configure)}
      stepIndex={isCopy ? undefined : 2}
      chips={isCopy && selectedRuntime && <Badge variant="secondary">{runtimeDisplayLabel(selectedRuntime)}</Badge>}
      onClose={leave}
    >
      <div data-tab-scroll-root="" className="min-h-0 flex-1 overflow-y-auto">
        {/* The form can't be edited while the agent is being created, because later changes would not be saved. */}
        <div inert={submit.creating} className="mx-auto flex max-w-2xl flex-col gap-4 px-5 py-8">
          {source && (
            <Notice tone="warning" icon={<TriangleAlert />}>
              {t(($) => $.creation_studio.duplicate_env_notice)}
            </Notice>
          )}
          {hasRuntimeReset && (
            <Notice tone="warning" icon={<TriangleAlert />}>
              {t(($) => $.creation_studio.duplicate_runtime_reset_notice)}
            </Notice>
          )}
          {!isCopy && (
            <div className="flex flex-wrap items-start justify-between gap-3">
              <h2 className="py-1 text-title">{t(($) => $.creation_studio.configure_title)}</h2>
              {canAskBuilder && (
                <div className="flex flex-col items-end gap-1">
                  <Button
                    variant="outline"
                    loading={builder.isStarting}
                    onClick={() => void builder.start(selectedRuntime.id)}
                  >
                    {!builder.isStarting && <MessageCircle />}
                    {t(($) => $.creation_studio.ask_ai)}
                  </Button>
                  {builder.failure && (
                    <p role="alert" className="max-w-80 text-right text-caption text-destructive">
                      {builder.failure}
                    </p>
                  )}
                </div>
              )}
            </div>
          )}
          <div inert={builder.isStarting}>
            <AgentConfigurationPanel
              draft={draft}
              onChange={edit}
              onAutomaticChange={setDraft}
              runtimes={form.runtimes}
              runtimesLoading={form.runtimesLoading}
              members={form.members}
              currentUserId={form.currentUserId}
              nameError={submit.nameError}
              onNameChange={(name) => {
                // The conflict was reported for the previous name, so it no longer applies once
                // the name changes.
                submit.clearNameError()
                edit({ ...draft, name })
              }}
              runtimeSummary={
                isCopy ? undefined : (
                  <RuntimeSummaryCard
                    runtime={selectedRuntime}
                    loading={form.runtimesLoading}
                    onChange={changeRuntime}
                  />
                )
              }
            />
          </div>
        </div>
      </div>
      <CreateAgentFooter
        stepIndex={isCopy ? undefined : 2}
        canCreate={draft.name.trim() !== '' && form.draftReady && !submit.creating && !builder.isStarting}
        creating={submit.creating}
        squad={squadId !== null}
        error={submit.formError}
        starters={draft.conversationStarters}
        onCreate={() => void submit.create()}
        onCancel={leave}
      />
    </AgentCreateShell>
  )
}

/** Returns a function that starts a chat about the new agent. The chat continues with the current draft. */
function useBuilderStart(draft: AgentDraft, squadId: string | null) {
  const { t } = useT('agents')
  const failureText = useFailureText()
  const ws = useWorkspaceId()
  const client = useQueryClient()
  const paths = useWorkspacePaths()
  const { replace } = useNavigationActions()
  const [isStarting, setStarting] = useState(false)
  const [failure, setFailure] = useState<string>()

  const start = async (runtimeId: string) => {
    setStarting(true)
    setFailure(undefined)
    // A model of only spaces becomes empty and is then left out of the request instead of being
    // sent as an empty string.
    const model = draft.model.trim()
    try {
      const { session_id: sessionId } = await api.createAgentBuilderSession({
        runtime_id: runtimeId,
        ...(model && { model }),
      })
      // Awaited before navigating, so that the chat page opens with the draft already saved. If
      // saving fails, the person stays here and sees the error.
      await saveBuilderDraft(client, ws, sessionId, toStoredAgentDraft(draft, null))
      refresh(client, agentBuilderSessionKeys.list(ws))
      replace(createPathWithParams(paths.newAgentAiSession(sessionId), { squad: squadId, runtime: runtimeId }))
    } catch (error) {
      // Reset only on failure. After a success the form stays inert until the next page replaces
      // it, which prevents a second session.
      setStarting(false)
      setFailure(
        failureText(
          error,
          t(($) => $.creation_studio.builder.start_failed),
        ),
      )
    }
  }
  return { start, isStarting, failure }
}
