import type { AgentDraft } from '@quorvel/core/agents/builder/agent-draft.ts'
import { decodeBuilderInput, encodeBuilderInput, proposedChanges } from '@quorvel/core/agents/builder/builder-input.ts'
import { parseBuilderDraft, type BuilderDraftPayload } from '@quorvel/core/agents/builder/draft-block.ts'
import { applyDraftRuntimeChange } from '@quorvel/core/agents/builder/draft-changes.ts'
import { mergeBuilderDraft } from '@quorvel/core/agents/builder/merge-draft.ts'
import type { AgentBuilderSession } from '@quorvel/core/api/endpoints/agent-builder.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { runtimeDisplayLabel } from '@quorvel/core/runtimes/runtime-labels.ts'
import { runtimeModelsOptions } from '@quorvel/core/runtimes/runtime-models.ts'
import type { ChatMessage } from '@quorvel/core/types/chat.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Notice } from '@quorvel/ui/components/notice.tsx'
import { useQuery } from '@tanstack/react-query'
import { TriangleAlert } from 'lucide-react'
import { useEffect, useEffectEvent, useMemo, useState } from 'react'
import { Confirm } from '../../../modals/confirm.tsx'
import { AgentConfigurationPanel } from '../form/agent-configuration-panel.tsx'
import { useCreateAgentForm } from '../form/use-create-agent-form.ts'
import { useCreateAgentSubmit } from '../form/use-create-agent-submit.ts'
import { CreateAgentFooter } from '../shell/create-flow-footer.tsx'
import { BuilderConversation } from './builder-conversation.tsx'
import { BuilderWorkspaceLayout } from './builder-workspace-layout.tsx'
import { useBuilderDraftSync } from './use-builder-draft-sync.ts'
import { useBuilderSession } from './use-builder-session.ts'

interface BuilderWorkspaceProps {
  sessionId: string
  squadId: string | null
  /** Undefined while the chat is loading. Null if the server doesn't list it yet. */
  session: AgentBuilderSession | null | undefined
  /** Set if the chat could not be loaded. The form is then neither restored nor saved. */
  sessionError: Error | null
  onRetrySession: () => void
  /** The runtime of a new chat that the server doesn't list yet. Empty if there is none. */
  fallbackRuntimeId: string
  onDiscarded: () => void
  onRuntimeLabel: (label: string | undefined) => void
}

const isProposal = ({ role, failure_reason, message_kind }: ChatMessage) =>
  role === 'assistant' && !failure_reason && message_kind !== 'no_response'

/**
 * Returns the newest valid proposal for the new agent from the assistant's messages. A proposal without its end tag
 * only counts if the reply is `completed`.
 */
function findProposal(messages: readonly ChatMessage[], completed: boolean) {
  for (const [index, message] of [...messages.entries()].toReversed()) {
    const payload = isProposal(message) ? parseBuilderDraft(message.content, { completed }) : null
    if (!payload) continue
    const sent = messages.slice(0, index).findLast(({ role }) => role === 'user')
    return { id: message.id, payload, sentMessage: sent?.content ?? '' }
  }
  return undefined
}

const isUnreadable = (message: ChatMessage) =>
  isProposal(message) &&
  message.content.includes('<agent_draft>') &&
  parseBuilderDraft(message.content, { completed: true }) === null

const asTyped = (message: ChatMessage): ChatMessage =>
  message.role === 'user' ? { ...message, content: decodeBuilderInput(message.content) } : message

/** Shows the chat about a new agent next to the form, which is filled in from the assistant's replies. */
export function BuilderWorkspace(props: BuilderWorkspaceProps) {
  const { sessionId, squadId, session, sessionError, fallbackRuntimeId, onDiscarded, onRuntimeLabel } = props
  const { t } = useT('agents')
  const sessionSettled = session !== undefined
  const form = useCreateAgentForm({
    runtimeSeed: {
      ready: sessionSettled,
      runtimeId: session?.runtime_id || fallbackRuntimeId,
      fallbackToFirstUsable: false,
    },
  })
  const { draft, setDraft, selectedRuntime, workspaceSkills, members } = form
  const sync = useBuilderDraftSync({ sessionId, session, draft, setDraft })

  const runtimeOnline = selectedRuntime?.status === 'online'
  const { data: catalog } = useQuery(runtimeModelsOptions(runtimeOnline ? selectedRuntime.id : null))
  const models = runtimeOnline && catalog ? (catalog.supported ? catalog.models : []) : null
  const chat = useBuilderSession(sessionId, (text) =>
    encodeBuilderInput(text, draft, workspaceSkills, members, selectedRuntime ?? null, models),
  )
  const submit = useCreateAgentSubmit({
    draft,
    runtimeId: selectedRuntime?.id,
    runtimeProvider: selectedRuntime?.provider,
    squadId,
    template: 'agent_builder',
    onCreated: chat.archiveAfterCreate,
  })

  const { messages } = chat
  const isComplete = !chat.pending && !chat.messagesLoading
  const proposal = useMemo(() => findProposal(messages, isComplete), [messages, isComplete])
  const canApply = sync.restored && isComplete && form.areCatalogsLoaded
  /** The proposed model, if the runtime's models have not loaded yet. It is checked and applied as soon as they have. */
  const [uncheckedModel, setUncheckedModel] = useState<unknown>()
  const merge = (payload: BuilderDraftPayload) =>
    setDraft((held) =>
      mergeBuilderDraft(
        held,
        payload,
        new Set(workspaceSkills.map(({ id }) => id)),
        new Set(members.map(({ user_id }) => user_id)),
        models && new Set(models.map(({ id }) => id)),
      ),
    )
  if (canApply && proposal && proposal.id !== sync.appliedMessageId) {
    const changes = proposedChanges(proposal.payload, proposal.sentMessage, draft)
    sync.markApplied(proposal.id)
    setUncheckedModel(models ? undefined : changes.model)
    merge(changes)
  } else if (models && uncheckedModel !== undefined) {
    setUncheckedModel(undefined)
    merge({ model: uncheckedModel })
  }
  const newest = messages.at(-1)
  const isNewestUnreadable = useMemo(() => newest !== undefined && isUnreadable(newest), [newest])
  const hasInvalidProposal = sync.restored && isComplete && isNewestUnreadable && newest?.id !== sync.dismissedMessageId
  const acknowledge = () => {
    if (hasInvalidProposal && newest) sync.markDismissed(newest.id)
  }

  const runtimeLabel = selectedRuntime && runtimeDisplayLabel(selectedRuntime)
  const tellRuntime = useEffectEvent((label: string | undefined) => onRuntimeLabel(label))
  useEffect(() => tellRuntime(runtimeLabel), [runtimeLabel])
  const leave = useEffectEvent(() => onDiscarded())
  const { missing } = chat
  useEffect(() => {
    if (missing) leave()
  }, [missing])

  const isRuntimeResolved = sessionSettled && (session !== null || fallbackRuntimeId !== '')
  const selectRuntime = async (runtimeId: string) => {
    if (!isRuntimeResolved || !runtimeId || runtimeId === draft.runtimeId) return
    const bound = await chat.switchRuntime(runtimeId)
    if (bound === null) return
    acknowledge()
    setUncheckedModel(undefined)
    setDraft((held) => applyDraftRuntimeChange(held, bound))
  }
  const edit = (next: AgentDraft) => {
    acknowledge()
    if (next.model !== draft.model) setUncheckedModel(undefined)
    setDraft(next)
  }

  const [isDiscarding, setDiscarding] = useState(false)
  const discard = async () => {
    if (!(await chat.destroy())) return false
    sync.forgetPending()
    onDiscarded()
    return true
  }
  const shownMessages = useMemo(() => messages.map(asTyped), [messages])
  return (
    <>
      <BuilderWorkspaceLayout
        conversation={
          <BuilderConversation
            sessionId={sessionId}
            messages={shownMessages}
            loading={chat.messagesLoading}
            onRetryMessages={chat.retryMessages}
            pendingTask={chat.pendingTask}
            runtimeOnline={runtimeOnline}
            isReady={sync.restored}
            onSend={chat.send}
            onStop={() => void chat.stop()}
            restoreDraftRequest={chat.restoreDraftRequest}
            onRestoreDraftApplied={chat.handleRestoreDraftApplied}
            error={chat.error ?? (hasInvalidProposal ? t(($) => $.creation_studio.builder.draft_parse_failed) : null)}
            onDismissError={chat.error === null ? acknowledge : undefined}
          />
        }
        configuration={
          <div className="px-4 py-4">
            <h2 className="text-title-sm">{t(($) => $.creation_studio.live_draft)}</h2>
            {messages.length === 0 && !chat.messagesLoading && (
              <p className="mt-0.5 text-caption text-muted-foreground">{t(($) => $.creation_studio.live_draft_hint)}</p>
            )}
            {sessionError && (
              <Notice
                tone="warning"
                icon={<TriangleAlert />}
                className="mt-4"
                action={
                  <Button variant="outline" size="sm" onClick={props.onRetrySession}>
                    {t(($) => $.creation_studio.builder.retry)}
                  </Button>
                }
              >
                {t(($) => $.creation_studio.builder.load_failed)}
              </Notice>
            )}
            {/* The form can't be edited until the stored draft has loaded, because the draft would replace the
                changes. */}
            <div inert={!sync.restored || submit.creating} className={sync.restored ? 'mt-5' : 'mt-5 opacity-50'}>
              <AgentConfigurationPanel
                compact
                draft={draft}
                onChange={edit}
                onAutomaticChange={setDraft}
                runtimes={form.runtimes}
                runtimesLoading={form.runtimesLoading}
                members={members}
                currentUserId={form.currentUserId}
                nameError={submit.nameError}
                onNameChange={(name) => {
                  submit.clearNameError()
                  edit({ ...draft, name })
                }}
                onRuntimeSelect={(runtimeId) => void selectRuntime(runtimeId)}
                runtimeSwitchPending={chat.pending}
                runtimeSwitchInFlight={chat.switchingRuntime || !isRuntimeResolved}
              />
            </div>
          </div>
        }
        footer={
          <CreateAgentFooter
            canCreate={
              draft.name.trim() !== '' && form.draftReady && sync.restored && !submit.creating && !chat.pending
            }
            creating={submit.creating}
            squad={squadId !== null}
            error={submit.formError}
            starters={draft.conversationStarters}
            onCreate={() => void submit.create()}
            onDiscard={() => setDiscarding(true)}
            discarding={chat.closing}
          />
        }
      />
      <Confirm
        open={isDiscarding}
        onOpenChange={setDiscarding}
        title={t(($) => $.creation_studio.drafts.discard_title)}
        description={t(($) => $.creation_studio.drafts.discard_confirm)}
        cancelLabel={t(($) => $.creation_studio.drafts.discard_cancel)}
        confirmLabel={t(($) => $.creation_studio.drafts.discard)}
        destructive
        onConfirm={discard}
      />
    </>
  )
}
