/*
 * Renders the form that edits the draft of a new agent, in sections for identity, behavior,
 * execution and access. Data flows in a circle: a section shows values from the draft, copies the
 * draft with the edited field replaced, and hands the copy to the caller, whose next render brings
 * it back. The name takes its own callback, and a runtime choice can too. The runtime found for
 * the draft's runtime id decides which controls appear, because Qoder runtimes replace the skill
 * and model controls. As copies start from the draft of the current render, two separate changes
 * within one render would lose the first.
 */
import type { AgentDraft } from '@quorvel/core/agents/builder/agent-draft.ts'
import { applyDraftModelChange, applyDraftRuntimeChange } from '@quorvel/core/agents/builder/draft-changes.ts'
import { AGENT_DESCRIPTION_MAX_LENGTH, agentDescriptionLength } from '@quorvel/core/agents/description-length.ts'
import { useConfigStore } from '@quorvel/core/config/config-store.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { QODER_PROVIDER } from '@quorvel/core/runtimes/machine-locator.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { FieldError } from '@quorvel/ui/components/field.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Textarea } from '@quorvel/ui/components/textarea.tsx'
import { useIsShownAgain } from '@quorvel/ui/hooks/use-is-shown-again.ts'
import { focusField } from '@quorvel/ui/lib/focus-field.ts'
import { useEffect, useRef, type ReactNode } from 'react'
import { AvatarUploadControl } from '../../../actors/avatar-upload/avatar-upload-control.tsx'
import { SettingsCard } from '../../../settings/blocks/settings-card.tsx'
import { SettingsSection } from '../../../settings/blocks/settings-section.tsx'
import { CharCounter } from '../../components/char-counter.tsx'
import { AccessScopeChoice } from '../../settings/access/access-scope-choice.tsx'
import { QoderAgentSelect } from '../../settings/runtime-config/qoder-agent-select.tsx'
import { ConversationStartersEditor } from '../../settings/starters/conversation-starters-editor.tsx'
import { ModelDropdown } from '../model-dropdown.tsx'
import { RuntimePicker } from '../runtime-picker.tsx'
import { AgentExecutionOverrides } from './agent-execution-overrides.tsx'
import { DraftFieldRow } from './draft-field-row.tsx'
import { SkillMultiSelect } from './skill-multi-select.tsx'

export interface AgentConfigurationPanelProps {
  /**
   * Must be replaced rather than mutated: the form builds a new object for its own edits and reads
   * the current one in every section.
   */
  draft: AgentDraft
  /** Called with the new draft after the user has changed it. */
  onChange: (draft: AgentDraft) => void
  /** Called with the new draft after the form has changed it automatically. Defaults to `onChange`. */
  onAutomaticChange?: (draft: AgentDraft) => void
  /**
   * The draft's runtime id is looked up in this list, so the model can't be chosen until the list
   * contains that runtime.
   */
  runtimes: readonly AgentRuntime[]
  runtimesLoading: boolean
  members: readonly Member[]
  /**
   * Excluded from the people offered in the access section. With null, nobody is excluded.
   */
  currentUserId: string | null
  /**
   * The text shown below the name, or null if the name is accepted. A new text also moves the
   * focus to the name field.
   */
  nameError: string | null
  /**
   * Receives only the name, not a draft. The caller has to put it into the draft, because the
   * input shows the draft's name and would otherwise not follow the typing.
   */
  onNameChange: (name: string) => void
  /** Uses a narrow layout, for the column next to a chat. */
  compact?: boolean
  /** Called when the user selects a runtime. By default, `onChange` receives the new draft instead. */
  onRuntimeSelect?: (runtimeId: string) => void
  /** True while an agent is replying. The runtime can't be changed during that time. */
  runtimeSwitchPending?: boolean
  /**
   * Locks everything that the pending state locks, and the model as well. It shows no note of its
   * own.
   */
  runtimeSwitchInFlight?: boolean
  /** Replaces the runtime picker, for example with a runtime that was selected in an earlier step. */
  runtimeSummary?: ReactNode
}

/** The form for a new agent. It stores no data itself: the caller must keep the draft. */
export function AgentConfigurationPanel(props: AgentConfigurationPanelProps) {
  // Undefined while the list is still loading or if the draft has no known runtime. The sections
  // then take the branch for other providers: skills stay editable, and the model dropdown is
  // shown but disabled.
  const runtime = props.runtimes.find(({ id }) => id === props.draft.runtimeId)
  return (
    <div className="[&>:first-child]:mt-0">
      <IdentitySection {...props} />
      <BehaviorSection {...props} runtime={runtime} />
      <ExecutionSection {...props} runtime={runtime} />
      <AccessSection {...props} />
    </div>
  )
}

function IdentitySection({ draft, onChange, nameError, onNameChange, compact = false }: AgentConfigurationPanelProps) {
  const { t } = useT('agents')
  // Only the editor depends on this setting. Starters that are already in the draft stay there
  // while it is hidden.
  const hasStarters = useConfigStore((state) => state.agentConversationStartersSupported)
  // An uploaded image and an emoji share one field of the draft, so choosing either replaces the
  // other, and null clears both.
  const setAvatar = (avatarUrl: string | null) => onChange({ ...draft, avatarUrl })
  const avatarLabel = t(($) => $.create_dialog.avatar.change_aria)
  return (
    <SettingsSection title={t(($) => $.creation_studio.sections.identity)}>
      <SettingsCard>
        <DraftFieldRow label={avatarLabel} compact={compact}>
          <AvatarUploadControl
            variant="agent"
            size={compact ? 52 : 56}
            value={draft.avatarUrl}
            name={draft.name}
            ariaLabel={avatarLabel}
            onUploaded={setAvatar}
            onEmojiSelected={setAvatar}
            onClear={() => setAvatar(null)}
          />
        </DraftFieldRow>
        <AgentNameField name={draft.name} error={nameError} compact={compact} onChange={onNameChange} />
        <DraftFieldRow
          label={t(($) => $.create_dialog.description_label)}
          compact={compact}
          align="start"
          htmlFor="agent-create-description"
        >
          <Textarea
            id="agent-create-description"
            name="agent-description"
            rows={compact ? 3 : 4}
            value={draft.description}
            placeholder={t(($) => $.create_dialog.description_placeholder)}
            className="resize-y"
            onChange={({ target }) => onChange({ ...draft, description: target.value })}
          />
          <CharCounter length={agentDescriptionLength(draft.description)} max={AGENT_DESCRIPTION_MAX_LENGTH} />
        </DraftFieldRow>
        {hasStarters && (
          <DraftFieldRow
            label={t(($) => $.conversation_starters.label)}
            description={t(($) => $.conversation_starters.create_hint)}
            compact={compact}
            align="start"
          >
            <ConversationStartersEditor
              value={draft.conversationStarters}
              onChange={(conversationStarters) => onChange({ ...draft, conversationStarters })}
            />
          </DraftFieldRow>
        )}
      </SettingsCard>
    </SettingsSection>
  )
}

interface AgentNameFieldProps {
  name: string
  error: string | null
  onChange: (name: string) => void
  compact: boolean
}

/**
 * Links the input to its error text for screen readers. The id is fixed, as are those of the
 * inputs, so only one such form may be in the page at a time.
 */
const ERROR_ID = 'agent-create-name-error'

export function AgentNameField({ name, error, onChange, compact }: AgentNameFieldProps) {
  const { t } = useT('agents')
  const field = useRef<HTMLInputElement>(null)
  // Beside a chat, the message field has the focus instead.
  const isFirstField = !compact
  // Both effects below read this ref at the moment they run, and leave the focus where it is while
  // it is true.
  const isShownAgain = useIsShownAgain()
  // Runs on mount, and again if the layout changes from compact to wide. Without preventScroll,
  // the browser would scroll the field into view when it receives the focus.
  useEffect(() => {
    if (isFirstField && !isShownAgain.current) field.current?.focus({ preventScroll: true })
  }, [isFirstField, isShownAgain])
  // Runs when the error text changes, not on each failed attempt: going from null to a text moves
  // the focus, while setting the same text again does nothing until the error has been cleared in
  // between. It also applies in the compact layout, and it comes second so that it has the last
  // word if both effects run on mount.
  useEffect(() => {
    if (error && !isShownAgain.current) focusField(field.current)
  }, [error, isShownAgain])
  return (
    <DraftFieldRow label={t(($) => $.create_dialog.name_label)} compact={compact} htmlFor="agent-create-name">
      <Input
        ref={field}
        id="agent-create-name"
        name="agent-name"
        autoComplete="off"
        value={name}
        placeholder={t(($) => $.create_dialog.name_placeholder)}
        aria-invalid={error ? true : undefined}
        aria-describedby={error ? ERROR_ID : undefined}
        onValueChange={onChange}
      />
      {error && (
        <FieldError id={ERROR_ID} className="mt-1">
          {error}
        </FieldError>
      )}
    </DraftFieldRow>
  )
}

/**
 * Adds the runtime that the panel has already looked up, so that the behavior and execution
 * sections can't disagree about it.
 */
interface RuntimeSectionProps extends AgentConfigurationPanelProps {
  runtime: AgentRuntime | undefined
}

/**
 * The instructions row always uses the compact layout, whatever the form uses; here the compact
 * flag only reduces the text area from 12 rows to 9. For a Qoder runtime a note takes the place of
 * the skill selection, but this section leaves the skill ids in the draft untouched.
 */
function BehaviorSection({ draft, onChange, compact = false, runtime }: RuntimeSectionProps) {
  const { t } = useT('agents')
  return (
    <SettingsSection title={t(($) => $.creation_studio.sections.behavior)}>
      <SettingsCard>
        <DraftFieldRow label={t(($) => $.create_dialog.instructions.label)} compact htmlFor="agent-create-instructions">
          <Textarea
            id="agent-create-instructions"
            name="agent-instructions"
            rows={compact ? 9 : 12}
            value={draft.instructions}
            placeholder={t(($) => $.create_dialog.instructions.editor_placeholder)}
            className="resize-y font-mono text-label font-normal"
            onChange={({ target }) => onChange({ ...draft, instructions: target.value })}
          />
        </DraftFieldRow>
        <div className="py-3 pr-3 pl-4">
          {runtime?.provider === QODER_PROVIDER ? (
            <p className="text-label font-normal text-muted-foreground">
              {t(($) => $.creation_studio.cloud_fields_note)}
            </p>
          ) : (
            <SkillMultiSelect selectedIds={draft.skillIds} onChange={(skillIds) => onChange({ ...draft, skillIds })} />
          )}
        </div>
      </SettingsCard>
    </SettingsSection>
  )
}

function ExecutionSection(props: RuntimeSectionProps) {
  // Callers that don't tell automatic changes from the user's own receive both through onChange.
  const { draft, onChange, onAutomaticChange = onChange, runtime, compact = false, onRuntimeSelect } = props
  const { runtimeSwitchPending = false, runtimeSwitchInFlight = false, runtimeSummary } = props
  const { t } = useT('agents')
  // Applies to the runtime, the Qoder agent and the execution overrides. The model dropdown has
  // its own condition: it stays usable while a switch is merely pending, and is disabled once one
  // is in flight or if there is no runtime.
  const isLocked = runtimeSwitchPending || runtimeSwitchInFlight
  // Choosing the current runtime again does nothing, so the draft isn't passed through a runtime
  // change needlessly. With the draft on runtime "a", choosing "b" either calls onRuntimeSelect
  // with "b" and leaves the draft alone, or sends onChange a draft that has been changed to "b".
  // In the first case the picker keeps showing "a" until the caller updates the draft.
  const selectRuntime = (runtimeId: string) => {
    if (runtimeId === draft.runtimeId) return
    if (onRuntimeSelect) onRuntimeSelect(runtimeId)
    else onChange(applyDraftRuntimeChange(draft, runtimeId))
  }
  // Automatic selection is turned off when the caller handles runtime choices itself, since it
  // would change the draft without going through that handler. A given summary removes the picker
  // altogether, and with it any automatic choice. The model dropdown receives the id of the
  // runtime that was found, not the id in the draft, so an unknown id never reaches it.
  return (
    <SettingsSection
      title={t(($) => $.creation_studio.sections.execution)}
      description={t(($) => $.creation_studio.sections.execution_hint)}
    >
      <SettingsCard>
        <div className={cn('grid gap-4 py-3 pr-3 pl-4', !compact && 'sm:grid-cols-2')}>
          <div className="min-w-0">
            {runtimeSummary ?? (
              <RuntimePicker
                runtimes={props.runtimes}
                runtimesLoading={props.runtimesLoading}
                members={props.members}
                currentUserId={props.currentUserId}
                selectedRuntimeId={draft.runtimeId}
                disabled={isLocked}
                autoSelect={!onRuntimeSelect}
                onSelect={selectRuntime}
                onAutomaticSelect={(runtimeId) => onAutomaticChange(applyDraftRuntimeChange(draft, runtimeId))}
              />
            )}
            {runtimeSwitchPending && (
              <p className="mt-1.5 text-caption text-muted-foreground">
                {t(($) => $.creation_studio.builder.switch_runtime_pending)}
              </p>
            )}
          </div>
          {runtime?.provider === QODER_PROVIDER ? (
            <QoderAgentSelect
              value={draft.qoderAgentId}
              disabled={isLocked}
              onChange={(qoderAgentId) => onChange({ ...draft, qoderAgentId })}
            />
          ) : (
            <ModelDropdown
              runtimeId={runtime?.id}
              runtimeOnline={runtime?.status === 'online'}
              value={draft.model}
              disabled={!runtime || runtimeSwitchInFlight}
              onChange={(model) => onChange(applyDraftModelChange(draft, model))}
              onAutomaticChange={(model) => onAutomaticChange(applyDraftModelChange(draft, model))}
            />
          )}
        </div>
        <AgentExecutionOverrides draft={draft} runtime={runtime} disabled={isLocked} onChange={onChange} />
      </SettingsCard>
    </SettingsSection>
  )
}

function AccessSection({ draft, onChange, members, currentUserId }: AgentConfigurationPanelProps) {
  const { t } = useT('agents')
  const title = t(($) => $.creation_studio.sections.access)
  // The scope is used as the key of the translations, so each scope of the draft needs an entry
  // with a title and a description.
  const textsOf = (scope: AgentDraft['permissionScope']) => ({
    title: t(($) => $.creation_studio.access[scope].title),
    description: t(($) => $.creation_studio.access[scope].description),
  })
  // The draft holds the member ids as a set, while the choice works with an array, so they are
  // converted in both directions and duplicates disappear on the way back. Scope and members are
  // written in one change, because a second call would start from the old draft and undo the
  // first.
  return (
    <SettingsSection title={title}>
      <SettingsCard>
        <div className="overflow-clip">
          <AccessScopeChoice
            label={title}
            texts={{ private: textsOf('private'), workspace: textsOf('workspace'), members: textsOf('members') }}
            requiredText={t(($) => $.creation_studio.access.members.required)}
            members={members.filter(({ user_id }) => user_id !== currentUserId)}
            value={{ scope: draft.permissionScope, memberIds: [...draft.memberIds] }}
            onChange={({ scope, memberIds }) =>
              onChange({ ...draft, permissionScope: scope, memberIds: new Set(memberIds) })
            }
          />
        </div>
      </SettingsCard>
    </SettingsSection>
  )
}
