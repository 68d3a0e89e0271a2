import { useMergedDraft } from '@quorvel/core/drafts/use-merged-draft.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { focusOnMount } from '@quorvel/ui/lib/focus-on-mount.ts'
import { Pencil, Plus, SquareTerminal, Trash2 } from 'lucide-react'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { toast } from 'sonner'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { SettingsCard } from '../../settings/blocks/settings-card.tsx'
import { SettingsSection } from '../../settings/blocks/settings-section.tsx'
import { UnsavedFooter } from '../settings/unsaved-footer.tsx'

interface Editor {
  text: string
  /** The id of the argument that is edited. Undefined while adding one. */
  id?: string
}

interface CustomArgsTabProps {
  agent: Agent
  runtimeDevice: AgentRuntime | undefined
  onSave: (changes: Partial<Agent>) => Promise<unknown>
  onDirtyChange?: (dirty: boolean) => void
}

const noArgs: string[] = []

/** Identifies the arguments by their text, because their positions change when somebody else adds or removes one. */
const argIds = (args: readonly string[]) =>
  args.map((value, at) => `${args.slice(0, at).filter((other) => other === value).length}:${value}`)

/** Quotes an argument where a shell would need it, for the preview of the command. */
const formatArgForPreview = (arg: string) =>
  /^[\w@%+=:,./-]+$/.test(arg) ? arg : `'${arg.replaceAll("'", String.raw`'\''`)}'`

/** Edits the additional command-line arguments with which the agent's program is started. */
export function CustomArgsTab({ agent, runtimeDevice, onSave, onDirtyChange }: CustomArgsTabProps) {
  const { t } = useT('agents')
  const report = useReportedChange()
  const saved = agent.custom_args ?? noArgs
  const { draft: args, edit, isEdited: isDirty, isSaving, save } = useMergedDraft(saved)
  const ids = argIds(args)
  const [editor, setEditor] = useState<Editor | null>(null)
  /** -1 for a new argument, and for one that somebody else has removed meanwhile. */
  const editedAt = editor?.id === undefined ? -1 : ids.indexOf(editor.id)
  const isTyping = editor !== null && editor.text !== (args[editedAt] ?? '')
  const tellDirty = useEffectEvent((dirty: boolean) => onDirtyChange?.(dirty))
  useEffect(() => tellDirty(isDirty || isTyping), [isDirty, isTyping])

  const addButton = useRef<HTMLButtonElement>(null)
  const closeEditor = () => {
    // The button is disabled while the editor is open. It then takes the focus, so that Enter adds another argument.
    flushSync(() => setEditor(null))
    addButton.current?.focus()
  }
  const commitEditor = () => {
    const value = editor?.text.trim()
    if (!editor || !value) return
    edit((before) => (editedAt === -1 ? [...before, value] : before.with(editedAt, value)))
    closeEditor()
  }
  const handleSave = async () => {
    const isDone = await report(
      () => save((custom_args) => onSave({ custom_args })),
      t(($) => $.tab_body.custom_args.save_failed_toast),
    )
    if (isDone) toast.success(t(($) => $.tab_body.custom_args.saved_toast))
  }
  const editorForm = (position?: number) =>
    editor && (
      <ArgEditor
        text={editor.text}
        position={position}
        onChange={(text) => setEditor({ ...editor, text })}
        onCommit={commitEditor}
        onCancel={closeEditor}
      />
    )
  return (
    <>
      <p className="text-muted-foreground">{t(($) => $.tab_body.custom_args.intro)}</p>
      <SettingsSection
        title={t(($) => $.tab_body.custom_args.arguments_label)}
        description={t(($) => $.tab_body.custom_args.arguments_description)}
        action={
          <Button
            ref={addButton}
            variant="outline"
            size="sm"
            disabled={editor !== null}
            onClick={() => setEditor({ text: '' })}
          >
            <Plus />
            {t(($) => $.tab_body.custom_args.add_argument_action)}
          </Button>
        }
      >
        <SettingsCard>
          {args.length === 0 && editor === null && (
            <div className="flex min-h-14 items-center gap-3 px-4 text-muted-foreground">
              <SquareTerminal size={16} aria-hidden />
              {t(($) => $.tab_body.custom_args.empty_title)}
            </div>
          )}
          {args.map((value, at) => {
            const [id, index] = [ids[at]!, at + 1]
            if (at === editedAt) return <div key={id}>{editorForm(index)}</div>
            return (
              <div key={id} className="flex min-h-11 items-center gap-3 py-1.5 pr-2 pl-4">
                <span className="w-4 flex-none text-caption text-faint-foreground tabular-nums">{index}</span>
                <code translate="no" className="min-w-0 flex-1 font-mono text-label font-normal break-all">
                  {value}
                </code>
                <IconButton
                  label={t(($) => $.tab_body.custom_args.edit_aria, { index })}
                  disabled={editor !== null}
                  onClick={() => setEditor({ id, text: value })}
                >
                  <Pencil />
                </IconButton>
                <IconButton
                  label={t(($) => $.tab_body.custom_args.remove_aria, { index })}
                  disabled={editor !== null}
                  onClick={() => edit((before) => before.toSpliced(at, 1))}
                >
                  <Trash2 />
                </IconButton>
              </div>
            )
          })}
          {editedAt === -1 && editorForm()}
        </SettingsCard>
      </SettingsSection>
      {runtimeDevice?.launch_header && (
        <SettingsSection title={t(($) => $.tab_body.custom_args.command_preview_label)}>
          <SettingsCard>
            <code translate="no" className="block px-4 py-3 font-mono text-label font-normal break-all select-text">
              {[runtimeDevice.launch_header, ...args.map(formatArgForPreview)].join(' ')}
            </code>
          </SettingsCard>
        </SettingsSection>
      )}
      <UnsavedFooter
        className="mt-4"
        isDirty={isDirty}
        isSaving={isSaving}
        isInvalid={editor !== null}
        onSave={() => void handleSave()}
      />
    </>
  )
}

interface ArgEditorProps {
  text: string
  /** The argument's position, starting at 1. Undefined for a new argument. */
  position: number | undefined
  onChange: (text: string) => void
  onCommit: () => void
  onCancel: () => void
}

function ArgEditor({ text, position, onChange, onCommit, onCancel }: ArgEditorProps) {
  const { t } = useT('agents')
  return (
    // The form itself handles Escape, because the key must work in each of its controls.
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions
    <form
      className="flex flex-wrap items-center gap-2 px-4 py-2"
      onSubmit={(event) => {
        event.preventDefault()
        onCommit()
      }}
      onKeyDown={(event) => {
        if (event.key !== 'Escape' || isImeComposing(event.nativeEvent)) return
        // Stops the event, because Escape would otherwise also close the surrounding dialog.
        event.preventDefault()
        event.stopPropagation()
        onCancel()
      }}
    >
      <Input
        ref={focusOnMount}
        name={position === undefined ? 'agent-custom-arg-new' : `agent-custom-arg-${position}`}
        value={text}
        autoComplete="off"
        spellCheck={false}
        placeholder={t(($) => $.tab_body.custom_args.input_placeholder)}
        aria-label={
          position === undefined
            ? t(($) => $.tab_body.custom_args.new_argument_aria)
            : t(($) => $.tab_body.custom_args.input_aria, { index: position })
        }
        className="w-auto min-w-40 flex-1 font-mono"
        onValueChange={onChange}
      />
      <Button variant="ghost" size="sm" onClick={onCancel}>
        {t(($) => $.tab_body.custom_args.cancel_action)}
      </Button>
      <Button type="submit" variant="outline" size="sm" disabled={text.trim() === ''}>
        {position === undefined
          ? t(($) => $.tab_body.custom_args.add_action)
          : t(($) => $.tab_body.custom_args.update_action)}
      </Button>
    </form>
  )
}
