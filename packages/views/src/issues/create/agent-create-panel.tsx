import { useIssueDraftStore } from '@quorvel/core/drafts/issue-draft-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { shortcutMatchesEvent } from '@quorvel/core/shortcuts/shortcut-event.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DialogFooter } from '@quorvel/ui/components/dialog.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { FileUploadButton } from '@quorvel/ui/components/file-upload-button.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Check, CornerLeftUp, Ellipsis, TriangleAlert } from 'lucide-react'
import { useState, type KeyboardEvent, type ReactNode } from 'react'
import { FileDropOverlay } from '../../editor/composer/file-drop-overlay.tsx'
import { InstantEditor } from '../../editor/composer/instant-editor.tsx'
import { TextFrame } from '../../editor/composer/text-frame.tsx'
import { useFileDropZone } from '../../editor/composer/use-file-drop-zone.ts'
import { ActionShortcutKeycaps } from '../../layout/keycaps/action-shortcut-keycaps.tsx'
import { handleSendKey } from '../../modals/send-key.ts'
import { ActorPicker, QUICK_SWITCH_SHORTCUTS } from './actor-picker.tsx'
import { useIssueFieldLabel } from '../fields/use-issue-field-label.ts'
import { commonPickers, fieldPill, hasFieldValue } from './common-fields.tsx'
import { type CreatePanelProps, isSourceMissing, textOf } from './create-issue-data.ts'
import { CreateMoreSwitch, CreatePanelHeader } from './create-panel-header.tsx'
import { type CreateField, QUICK_CREATE_FIELDS, useIssueCreateSettingsStore } from './issue-create-settings-store.ts'
import { PanelSourceContext } from './source-context/source-context-preview-card.tsx'
import { type AgentCreate, useAgentCreate } from './use-agent-create.ts'

/** The form for asking an agent or squad to create an issue. */
export function AgentCreatePanel(props: CreatePanelProps) {
  const { data, isExpanded, setIsExpanded } = props
  const { t } = useT('modals')
  const form = useAgentCreate(props)
  const { actors, obstacle, error } = form
  const { uploadOrQueue: attach } = form.lazy
  const { isDragOver, dropZoneProps } = useFileDropZone({ onDrop: attach })
  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    const at = QUICK_SWITCH_SHORTCUTS.findIndex((chord) => shortcutMatchesEvent(chord, event.nativeEvent))
    const { [at]: frequent } = actors.frequentActors
    if (!frequent) return handleSendKey(event, form.submit)
    event.preventDefault()
    return actors.onPick(frequent)
  }
  const notice = error ?? obstacle
  return (
    // The shortcuts work on every control of the panel, and after a click beside them.
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions
    <div
      {...dropZoneProps}
      tabIndex={-1}
      className="relative flex min-h-0 flex-1 flex-col outline-none"
      onKeyDown={onKeyDown}
    >
      <CreatePanelHeader
        title={t(($) => $.create_issue.agent_breadcrumb)}
        switchLabel={t(($) => $.create_issue.switch_to_manual)}
        onSwitch={form.switchToManual}
        {...{ isExpanded, setIsExpanded }}
      />
      <PanelSourceContext data={data} />
      <TextFrame
        focusText={() => form.lazy.activate()}
        className="min-h-28 flex-1 overflow-y-auto overscroll-contain px-5 pb-3"
      >
        <Prompt form={form} />
      </TextFrame>
      <div className="flex flex-none flex-col gap-2 px-5 pb-3">
        {notice && (
          <p role="alert" className="flex items-start gap-1.5 text-caption">
            <TriangleAlert size={14} className="mt-px flex-none text-warning" />
            {notice}
          </p>
        )}
        <ActorPicker {...actors} />
        <AgentCreateFields form={form} parentIdentifier={textOf(data['parent_issue_identifier'])} />
      </div>
      <DialogFooter className="mx-0 mb-0 flex-none flex-row items-center justify-between sm:justify-between">
        <FileUploadButton multiple onSelect={(file) => attach([file])} className="-ml-1.5" />
        <div className="flex items-center gap-4">
          {form.sentCount > 0 && (
            <span role="status" className="text-caption text-muted-foreground tabular-nums">
              {t(($) => $.create_issue.agent.sent_count, { count: form.sentCount })}
            </span>
          )}
          <CreateMoreSwitch />
          <SendButton form={form} isSourceMissing={isSourceMissing(data)} />
        </div>
      </DialogFooter>
      {isDragOver && <FileDropOverlay />}
    </div>
  )
}

function Prompt({ form: { draft: own, editorRef, lazy, sent, uploads, submit } }: { form: AgentCreate }) {
  const { t } = useT('modals')
  const prompt = useIssueDraftStore(({ draft }) => (sent ?? draft).agent.prompt)
  return (
    <div className="relative">
      <InstantEditor
        ref={editorRef}
        lazy={lazy}
        value={prompt}
        placeholder={t(($) => $.create_issue.agent.prompt_placeholder)}
        ariaLabel={t(($) => $.create_issue.agent.prompt_label)}
        className="min-h-24"
        onUpdate={(markdown) => own.setAgent({ prompt: markdown })}
        onSubmit={submit}
        onUploadFile={uploads.handleUpload}
        onUploadingChange={uploads.gate.onUploadingChange}
        attachments={uploads.attachments}
      />
    </div>
  )
}

interface SendButtonProps {
  form: AgentCreate
  isSourceMissing: boolean
}

function SendButton({ form, isSourceMissing: hasNoSource }: SendButtonProps) {
  const { t } = useT('modals')
  const { t: ofEditor } = useT('editor')
  const { sent, uploads, actors, obstacle, isJustSent, submit } = form
  const hasPrompt = useIssueDraftStore(({ draft }) => (sent ?? draft).agent.prompt.trim() !== '')
  const isBusy = uploads.gate.uploading
  const isReady = hasPrompt && actors.displayed !== null && !obstacle && !hasNoSource
  if (isJustSent && !isBusy && !hasPrompt)
    return (
      <Button variant="outline" aria-disabled>
        <Check />
        {t(($) => $.create_issue.agent.just_sent)}
      </Button>
    )
  return (
    <Button
      // With the type "submit", a dialog with typed text can't be closed by mistake while this button is loading.
      type="submit"
      variant="brand"
      loading={isBusy}
      aria-disabled={!isReady || undefined}
      className={isReady || isBusy ? '' : 'opacity-50'}
      onClick={submit}
    >
      {isBusy ? ofEditor(($) => $.upload.in_progress) : t(($) => $.create_issue.agent.send)}
      {!isBusy && <ActionShortcutKeycaps action="send" className="max-sm:hidden" />}
    </Button>
  )
}

interface AgentCreateFieldsProps {
  form: AgentCreate
  parentIdentifier: string | undefined
}

/** The fields that the agent must set. Empty fields are in the menu, unless the user has chosen to always show them. */
function AgentCreateFields({ form: { fields, setFields }, parentIdentifier }: AgentCreateFieldsProps) {
  const { t: ofModals } = useT('modals')
  const wanted = useIssueCreateSettingsStore((state) => state.quickCreateFields)
  const [opened, setOpened] = useState<CreateField | null>(null)
  const labelOf = useIssueFieldLabel()
  const hasValue = hasFieldValue(fields)
  const openState = { open: true, onOpenChange: (isOpen: boolean) => !isOpen && setOpened(null) }
  const pickers: Partial<Record<CreateField, () => ReactNode>> = commonPickers(fields, setFields, (field) =>
    fieldPill(labelOf(field), opened === field ? openState : undefined),
  )
  const isShown = (field: CreateField) => wanted.includes(field) || hasValue[field] || opened === field
  const hidden = QUICK_CREATE_FIELDS.filter((field) => !isShown(field))
  return (
    <div className="flex flex-wrap items-center gap-1.5">
      {QUICK_CREATE_FIELDS.filter(isShown).map((field) => (
        <span key={`${field}:${opened === field}`} className="contents">
          {pickers[field]?.()}
        </span>
      ))}
      {parentIdentifier && (
        <span className="inline-flex items-center gap-1.5 px-1 text-caption text-muted-foreground">
          <CornerLeftUp size={14} />
          {ofModals(($) => $.create_issue.sub_issue_of, { identifier: parentIdentifier })}
        </span>
      )}
      {hidden.length > 0 && (
        <DropdownMenu>
          <DropdownMenuTrigger
            render={
              <IconButton label={ofModals(($) => $.create_issue.more_fields)} size="icon-sm" className="rounded-full" />
            }
          >
            <Ellipsis size={16} />
          </DropdownMenuTrigger>
          <DropdownMenuContent align="start">
            {hidden.map((field) => (
              <DropdownMenuItem key={field} onClick={() => setOpened(field)}>
                {labelOf(field)}
              </DropdownMenuItem>
            ))}
          </DropdownMenuContent>
        </DropdownMenu>
      )}
    </div>
  )
}
