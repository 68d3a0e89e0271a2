/*
 * Edits an agent's avatar, name, description, conversation starters and execution settings, beside
 * a live preview of a new chat. Name and description form one auto-saved group in `useProfile`,
 * the starters another in `useStarters`, and the two statuses are merged into one indicator.
 * Avatar and execution settings bypass both groups and call `onUpdate` directly. The form is keyed
 * by the agent's id, so another agent gets a new form with fresh state. Leaving a field flushes
 * its group.
 */
import {
  AGENT_DESCRIPTION_MAX_LENGTH,
  agentDescriptionLength,
  isAgentDescriptionWithinLimit,
} from '@quorvel/core/agents/description-length.ts'
import { isStarterValid, startersEqual } from '@quorvel/core/agents/conversation-starters.ts'
import { useConfigStore } from '@quorvel/core/config/config-store.ts'
import { useReportOnLeave } from '@quorvel/core/drafts/use-report-on-leave.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent, AgentStarter } from '@quorvel/core/types/agent.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { FieldError } from '@quorvel/ui/components/field.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Textarea } from '@quorvel/ui/components/textarea.tsx'
import { lockedField } from '@quorvel/ui/lib/field-styles.ts'
import { useEffect, useEffectEvent, useState, type ReactNode } from 'react'
import { AvatarUploadControl } from '../../../actors/avatar-upload/avatar-upload-control.tsx'
import { OutdatedText } from '../../../settings/auto-save/outdated-text.tsx'
import { useAutoSave } from '../../../settings/auto-save/use-auto-save.ts'
import { useKeptEdit } from '../../../settings/auto-save/use-kept-edit.ts'
import { SettingsCard } from '../../../settings/blocks/settings-card.tsx'
import { SettingsRow, SettingsRowLabel } from '../../../settings/blocks/settings-row.tsx'
import { SettingsSaveState } from '../../../settings/blocks/settings-save-state.tsx'
import { SettingsSection } from '../../../settings/blocks/settings-section.tsx'
import { CharCounter } from '../../components/char-counter.tsx'
import type { UpdateAgent } from '../../use-agent-actions.ts'
import { combinedSaveStatus, profileDraftsEqual } from '../general-form-rules.ts'
import { ConversationStartersEditor } from '../starters/conversation-starters-editor.tsx'
import { NewChatPreview } from '../starters/new-chat-preview.tsx'
import { useConversationStartersFocus } from '../starters/use-conversation-starters-focus.ts'
import { ExecutionSection } from './execution-section.tsx'

const AVATAR_SIZE = 56
/**
 * One shared array, so that an agent without starters gets the same reference on each render. It
 * must not be mutated.
 */
const noStarters: AgentStarter[] = []
/**
 * Applied only when starters are sent. Trimming while the user types would remove the space before
 * the next word.
 */
const trimStarter = ({ label, prompt }: AgentStarter) => ({ label: label.trim(), prompt: prompt.trim() })

export interface AgentDetailInspectorProps {
  agent: Agent
  /**
   * Undefined if no runtime is known for the agent. The execution settings then work with an empty
   * provider.
   */
  runtime: AgentRuntime | undefined
  /** All runtimes of the workspace. */
  runtimes: readonly AgentRuntime[]
  members: readonly Member[]
  currentUserId: string | null
  /**
   * False locks the fields and also turns off both auto-save groups.
   */
  canEdit: boolean
  /**
   * Must reject if the save fails. If it resolved, `useProfile` would go on to mark the refused
   * text as saved.
   */
  onUpdate: UpdateAgent
  /** Shown below the form. */
  footer?: ReactNode
  /** Called with true while the form has text that can't be saved yet. */
  onDirtyChange?: (dirty: boolean) => void
}

/** The form for an agent's general settings. Changes are saved automatically. */
export const AgentDetailInspector = (props: AgentDetailInspectorProps) => (
  <GeneralForm key={props.agent.id} {...props} />
)

/**
 * Keeps the edits of name and description and saves them together. The keys contain the agent's id
 * and the field, so edits of different agents or fields don't get mixed up.
 */
function useProfile({ agent, canEdit, onUpdate }: AgentDetailInspectorProps) {
  const { id, description: savedDescription = '' } = agent
  const name = useKeptEdit(agent.name, `${id}:name`)
  const description = useKeptEdit(savedDescription, `${id}:description`)
  // A name of spaces only counts as missing, because it would be empty once trimmed.
  const isMissingName = name.value.trim() === ''
  // The name is compared and saved in its trimmed form, while the description is kept exactly as
  // typed. Both fields share the `enabled` condition: a missing name or a description over the
  // limit holds back the other field too.
  const { status, flush } = useAutoSave({
    value: { name: name.value.trim(), description: description.value },
    savedValue: { name: agent.name, description: savedDescription },
    isEqual: profileDraftsEqual,
    texts: [name, description],
    enabled: canEdit && !isMissingName && isAgentDescriptionWithinLimit(description.value),
    // Sends only fields that the user edited and that differ from the saved text. If only the
    // description was edited, the name is left out, so a rename made elsewhere in the meantime
    // isn't overwritten.
    async onSave(draft) {
      const changes = {
        ...(name.edited && draft.name !== agent.name && { name: draft.name }),
        ...(description.edited && draft.description !== savedDescription && { description: draft.description }),
      }
      // Nothing is left to send if, for example, the name was edited from "Ada" to "Ada " and
      // trimmed back to "Ada".
      if (Object.keys(changes).length === 0) return
      await onUpdate(id, changes)
      // Reached only after the update succeeded, since a rejection leaves the function at the
      // `await`. The saved draft is passed rather than the current text, because the user may have
      // typed on during the request.
      name.markSaved(draft.name)
      description.markSaved(draft.description)
    },
  })
  useReportOnLeave(flush)
  return {
    name,
    description,
    isMissingName,
    status,
    leaveField: () => {
      // The server trims names too, and an edit only ends once the saved name equals it.
      if (!isMissingName && name.value !== name.value.trim()) name.edit(name.value.trim())
      // The value given to `useAutoSave` is already trimmed, so the edit above changes what the
      // field shows, not the name that is saved.
      flush()
    },
  }
}

/**
 * Keeps the edited list of starters and saves it as a whole. `isSupported` turns off saving if the
 * server has no starters; the hook itself still runs, as hooks can't be conditional.
 */
function useStarters({ agent, canEdit, onUpdate, onDirtyChange }: AgentDetailInspectorProps, isSupported: boolean) {
  const saved = agent.conversation_starters ?? noStarters
  // Once a starter is edited, the form keeps its own copy. Otherwise a change by somebody else could move the one that is
  // being edited.
  const [edited, setEdited] = useState<{ from: AgentStarter[]; starters: AgentStarter[] }>()
  // After the first edit the local copy stays in use until the form is mounted again, since
  // nothing sets `edited` back to undefined.
  const starters = edited?.starters ?? saved
  const unfinished = starters.filter((starter) => !isStarterValid(starter))
  // True only for text the user could lose. A new starter with both fields empty doesn't count,
  // nor does an invalid stored one before the first edit. An invalid starter with the label "Plan"
  // and no prompt does count.
  const isUnsaved = edited !== undefined && unfinished.some(({ label, prompt }) => label || prompt)
  // An effect event calls the latest `onDirtyChange` without being a dependency. A parent that
  // passes a new function on each render therefore doesn't cause extra reports.
  const tellUnsaved = useEffectEvent((unsaved: boolean) => onDirtyChange?.(unsaved))
  // Also runs on mount, so the parent gets a first report of false.
  useEffect(() => tellUnsaved(isUnsaved), [isUnsaved])
  // One unfinished starter, even an empty one, holds back the whole list, because the starters are
  // sent as a single field.
  const { status, flush } = useAutoSave({
    value: starters,
    savedValue: edited?.from ?? saved,
    isEqual: startersEqual,
    enabled: canEdit && isSupported && unfinished.length === 0,
    onSave: (mine) => onUpdate(agent.id, { conversation_starters: mine.map(trimStarter) }),
  })
  useReportOnLeave(flush)
  // `from` is set to the saved list at the first edit and carried along by later ones, so it
  // doesn't follow changes that arrive while the user is editing.
  const setStarters = (next: AgentStarter[]) => setEdited({ from: edited?.from ?? saved, starters: next })
  return { starters, setStarters, status, flush }
}

function GeneralForm(props: AgentDetailInspectorProps) {
  const { t } = useT('agents')
  const { t: ofSettings } = useT('settings')
  const { agent, canEdit, onUpdate, footer } = props
  const hasStarters = useConfigStore((state) => state.agentConversationStartersSupported)
  // `profile` holds the rest: the status and `leaveField`. In the same way, `startersSave` below
  // holds the status and `flush`.
  const { name, description, isMissingName, ...profile } = useProfile(props)
  const { starters, setStarters, ...startersSave } = useStarters(props, hasStarters)
  const { ref: startersRef, focused } = useConversationStartersFocus(agent.id, hasStarters)
  const nameLabel = t(($) => $.inspector.name_label)
  const descriptionLabel = t(($) => $.inspector.description_label)
  // Serves uploads and emojis alike, as both are stored in `avatar_url`. It saves at once, so the
  // indicator of the auto-saved groups doesn't cover it.
  const storeAvatar = (avatar_url: string) => onUpdate(agent.id, { avatar_url })
  // With one group saving and the other failed, the indicator shows the error. Blur events bubble
  // in React, so the wrapper around the starters flushes whenever any field inside it loses focus.
  // The preview appears only in a wide container and shows unsaved edits, but falls back to the
  // saved name while the field is blank.
  return (
    <div className="@container/general">
      <div className="grid gap-8 @3xl/general:grid-cols-[minmax(0,1fr)_17rem]">
        <div className="min-w-0 [&>:first-child]:mt-0">
          <SettingsSection
            title={t(($) => $.inspector.section_profile)}
            action={
              <SettingsSaveState
                status={combinedSaveStatus(profile.status, startersSave.status)}
                savingLabel={ofSettings(($) => $.auto_save.saving)}
                savedLabel={ofSettings(($) => $.auto_save.saved)}
                errorLabel={ofSettings(($) => $.auto_save.failed)}
              />
            }
          >
            <SettingsCard>
              <SettingsRow label={t(($) => $.inspector.avatar_label)}>
                <AvatarUploadControl
                  variant="agent"
                  size={AVATAR_SIZE}
                  value={agent.avatar_url}
                  name={agent.name}
                  disabled={!canEdit}
                  onUploaded={storeAvatar}
                  onEmojiSelected={storeAvatar}
                />
              </SettingsRow>
              <SettingsRow label={nameLabel} size="select-wide">
                <div>
                  <Input
                    value={name.value}
                    {...lockedField(!canEdit)}
                    aria-label={nameLabel}
                    aria-invalid={isMissingName || undefined}
                    onValueChange={name.edit}
                    onBlur={profile.leaveField}
                  />
                  {isMissingName && <FieldError className="mt-1">{t(($) => $.inspector.rename_required)}</FieldError>}
                </div>
              </SettingsRow>
              <StackedRow label={descriptionLabel}>
                <Textarea
                  rows={5}
                  value={description.value}
                  {...lockedField(!canEdit)}
                  aria-label={descriptionLabel}
                  placeholder={t(($) => $.inspector.description_placeholder)}
                  className="resize-y"
                  onChange={({ target }) => description.edit(target.value)}
                  onBlur={profile.leaveField}
                />
                <OutdatedText text={description} />
                <CharCounter length={agentDescriptionLength(description.value)} max={AGENT_DESCRIPTION_MAX_LENGTH} />
              </StackedRow>
              {hasStarters && (
                <div
                  ref={startersRef}
                  data-focused={focused || undefined}
                  className="scroll-my-4 outline-2 -outline-offset-2 outline-transparent transition-[outline-color] duration-300 data-focused:outline-ring"
                  onBlur={startersSave.flush}
                >
                  <StackedRow
                    label={t(($) => $.conversation_starters.label)}
                    description={t(($) => $.conversation_starters.hint)}
                  >
                    <ConversationStartersEditor value={starters} onChange={setStarters} disabled={!canEdit} />
                  </StackedRow>
                </div>
              )}
            </SettingsCard>
          </SettingsSection>
          <ExecutionSection {...props} />
          {footer}
        </div>
        <section className="hidden @3xl/general:block">
          <div className="sticky top-0">
            <h3 className="mb-2.5 flex min-h-7 items-center text-title-sm">
              {t(($) => $.conversation_starters.preview_label)}
            </h3>
            <NewChatPreview
              name={name.value.trim() || agent.name}
              description={description.value}
              avatarUrl={agent.avatar_url}
              starters={hasStarters ? starters : noStarters}
            />
          </div>
        </section>
      </div>
    </div>
  )
}

interface StackedRowProps {
  label: string
  description?: string
  children: ReactNode
}

/** A settings row with the control below the label, for controls that need the full width. */
const StackedRow = ({ label, description, children }: StackedRowProps) => (
  <div className="flex flex-col gap-2 py-3 pr-3 pl-4">
    <SettingsRowLabel label={label} description={description} />
    {children}
  </div>
)
