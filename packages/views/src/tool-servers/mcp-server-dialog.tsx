import { useT } from '@quorvel/core/lib/use-t.ts'
import {
  canFormEdit,
  configFromForm,
  EMPTY_SERVER_FORM,
  formFromConfig,
  parseServerJson,
  serverNameError,
  type JsonObject,
  type ManagedMcpServer,
  type McpServerForm,
} from '@quorvel/core/tool-servers/server-document.ts'
import { Dialog, DialogContent } from '@quorvel/ui/components/dialog.tsx'
import { FieldError } from '@quorvel/ui/components/field.tsx'
import { useIsChanged } from '@quorvel/ui/hooks/use-discard-question.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Segmented } from '@quorvel/ui/components/segmented.tsx'
import { Textarea } from '@quorvel/ui/components/textarea.tsx'
import { Globe, SquareTerminal } from 'lucide-react'
import { useId, useRef, useState, type ReactNode } from 'react'
import { DialogForm } from '../modals/dialog-form.tsx'
import { KeyValueEditor, StringListEditor } from './list-editors.tsx'

export interface McpServerDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  /** The tool server to edit, or null for a new one. */
  server: ManagedMcpServer | null
  existingNames: ReadonlySet<string>
  hideNameWhenEditing?: boolean
  /** The stored configuration can't be shown, so saving replaces it completely. */
  replacementMode?: boolean
  /** Must reject if saving fails. The caller shows the error. */
  onSave: (name: string, entry: JsonObject) => Promise<unknown>
}

/** Dialog for adding or editing a tool server. */
export const McpServerDialog = ({ open, onOpenChange, ...props }: McpServerDialogProps) => (
  <Dialog open={open} onOpenChange={onOpenChange}>
    <DialogContent className="max-h-[calc(100%-2rem)] sm:max-w-xl">
      <ServerForm {...props} onClose={() => onOpenChange(false)} />
    </DialogContent>
  </Dialog>
)

type Mode = 'form' | 'json'

const asText = (entry: JsonObject) => JSON.stringify(entry, null, 2)

interface ServerFormProps extends Omit<McpServerDialogProps, 'open' | 'onOpenChange'> {
  onClose: () => void
}

/** Only mounted while the dialog is open. */
function ServerForm(props: ServerFormProps) {
  const { hideNameWhenEditing = false, replacementMode = false, onSave, onClose } = props
  const { t } = useT('agents')
  // Copied once, so that the form stays the same if the props change while the dialog is open or closing.
  const [{ server, existingNames }] = useState(props)
  const [isSaving, setSaving] = useState(false)
  const [mode, setMode] = useState<Mode>(() =>
    server && !replacementMode && !canFormEdit(server.config) ? 'json' : 'form',
  )
  const [form, setForm] = useState<McpServerForm>(() =>
    server && !replacementMode
      ? formFromConfig(server.config)
      : { ...EMPTY_SERVER_FORM, transport: server && server.transport !== 'stdio' ? 'http' : 'stdio' },
  )
  const [json, setJson] = useState(() => (server && !replacementMode ? asText(server.config) : ''))
  const [name, setName] = useState(server?.name ?? '')
  const [wasAttempted, setAttempted] = useState(false)
  const formEntry = configFromForm(form)
  const content = JSON.stringify([name, json, formEntry])
  const [savedContent] = useState(content)
  useIsChanged(content !== savedContent)
  const nameField = useRef<HTMLInputElement>(null)
  const jsonField = useRef<HTMLTextAreaElement>(null)
  const targetField = useRef<HTMLInputElement>(null)

  const hasName = !(server && hideNameWhenEditing)
  const nameError = hasName ? serverNameError(name, existingNames, server?.name) : null
  const isProgram = form.transport === 'stdio'
  const isTargetMissing = (isProgram ? form.command : form.url).trim() === ''
  const parsed = parseServerJson(json)
  const isFormLossy = mode === 'json' && parsed.ok && !canFormEdit(parsed.entry)

  const changeMode = (next: Mode) => {
    if (next === mode || isFormLossy) return
    if (next === 'form' && json.trim() !== '' && !parsed.ok) {
      setAttempted(true)
      jsonField.current?.focus()
      return
    }
    if (next === 'json') setJson(isTargetMissing ? json : asText(formEntry))
    else if (parsed.ok) setForm(formFromConfig(parsed.entry))
    setMode(next)
    setAttempted(false)
  }
  const save = async () => {
    setAttempted(true)
    if (nameError) return nameField.current?.focus()
    if (mode === 'json' && !parsed.ok) return jsonField.current?.focus()
    if (mode === 'form' && isTargetMissing) return targetField.current?.focus()
    const entry = mode === 'json' && parsed.ok ? parsed.entry : formEntry
    setSaving(true)
    try {
      await onSave(hasName ? name.trim() : (server?.name ?? ''), entry)
      onClose()
    } catch {
      // The caller has already shown the error. Keep the dialog open with everything typed.
    }
    setSaving(false)
  }
  return (
    <DialogForm
      title={
        server
          ? replacementMode
            ? t(($) => $.tab_body.mcp_config.dialog_replace_title, { name: server.name })
            : t(($) => $.tab_body.mcp_config.dialog_edit_title, { name: server.name })
          : t(($) => $.tab_body.mcp_config.dialog_add_title)
      }
      description={
        replacementMode
          ? t(($) => $.tab_body.mcp_config.dialog_replace_description)
          : t(($) => $.tab_body.mcp_config.dialog_description)
      }
      cancelLabel={t(($) => $.tab_body.mcp_config.dialog_cancel)}
      submitLabel={server ? t(($) => $.tab_body.mcp_config.dialog_save) : t(($) => $.tab_body.mcp_config.dialog_add)}
      isBusy={isSaving}
      onCancel={onClose}
      onSubmit={() => void save()}
    >
      <div className="-m-1 flex min-h-0 flex-col gap-4 overflow-y-auto p-1">
        {hasName && (
          <LabelledField
            label={t(($) => $.tab_body.mcp_config.dialog_name_label)}
            error={nameError && wasAttempted ? t(($) => $.tab_body.mcp_config[nameError]) : undefined}
          >
            {(marks) => (
              <Input
                {...marks}
                ref={nameField}
                value={name}
                autoComplete="off"
                spellCheck={false}
                placeholder="github"
                onValueChange={setName}
              />
            )}
          </LabelledField>
        )}
        <div className="flex flex-wrap items-center gap-x-3 gap-y-1.5">
          <Segmented
            label={t(($) => $.tab_body.mcp_config.dialog_mode_label)}
            value={mode}
            onChange={changeMode}
            options={[
              { value: 'form', label: t(($) => $.tab_body.mcp_config.dialog_mode_form) },
              { value: 'json', label: t(($) => $.tab_body.mcp_config.dialog_mode_json) },
            ]}
          />
          {isFormLossy && (
            <p className="min-w-0 flex-1 text-caption text-muted-foreground">
              {t(($) => $.tab_body.mcp_config.dialog_form_unavailable)}
            </p>
          )}
        </div>
        {mode === 'json' ? (
          <LabelledField
            label={t(($) => $.tab_body.mcp_config.dialog_json_label)}
            error={!parsed.ok && wasAttempted ? <JsonError error={parsed.error} /> : undefined}
          >
            {(marks) => (
              <Textarea
                {...marks}
                ref={jsonField}
                rows={12}
                value={json}
                spellCheck={false}
                placeholder={asText({ command: 'npx', args: ['-y', 'example-server'] })}
                className="font-mono text-label font-normal"
                onChange={({ target }) => setJson(target.value)}
              />
            )}
          </LabelledField>
        ) : (
          <>
            <TransportChoice
              value={form.transport}
              onChange={(transport) => {
                setForm({ ...form, transport })
                setAttempted(false)
              }}
            />
            <LabelledField
              key={form.transport}
              label={
                isProgram
                  ? t(($) => $.tab_body.mcp_config.dialog_command_label)
                  : t(($) => $.tab_body.mcp_config.dialog_url_label)
              }
              error={
                isTargetMissing && wasAttempted
                  ? isProgram
                    ? t(($) => $.tab_body.mcp_config.dialog_command_required)
                    : t(($) => $.tab_body.mcp_config.dialog_url_required)
                  : undefined
              }
            >
              {(marks) => (
                <Input
                  {...marks}
                  ref={targetField}
                  value={isProgram ? form.command : form.url}
                  autoComplete="off"
                  spellCheck={false}
                  placeholder={isProgram ? 'npx' : 'https://tools.example.com/mcp'}
                  className="font-mono text-label font-normal"
                  onValueChange={(text) => setForm(isProgram ? { ...form, command: text } : { ...form, url: text })}
                />
              )}
            </LabelledField>
            <DetailEditors form={form} onChange={setForm} />
          </>
        )}
      </div>
    </DialogForm>
  )
}

function JsonError({ error }: { error: string }) {
  const { t } = useT('agents')
  if (error === 'not_object') return t(($) => $.tab_body.mcp_config.dialog_json_not_object)
  if (error === 'missing_target') return t(($) => $.tab_body.mcp_config.dialog_json_missing_target)
  return t(($) => $.tab_body.mcp_config.dialog_json_invalid, { reason: error })
}

interface FieldMarks {
  id: string
  'aria-invalid': true | undefined
  'aria-describedby': string | undefined
}

interface LabelledFieldProps {
  label: string
  error: ReactNode
  children: (marks: FieldMarks) => ReactNode
}

function LabelledField({ label, error, children }: LabelledFieldProps) {
  const id = useId()
  const errorId = `${id}-error`
  return (
    <div className="flex flex-col gap-1.5">
      <label htmlFor={id} className="text-label">
        {label}
      </label>
      {children({ id, 'aria-invalid': error ? true : undefined, 'aria-describedby': error ? errorId : undefined })}
      {error && <FieldError id={errorId}>{error}</FieldError>}
    </div>
  )
}

const KINDS = [
  { kind: 'stdio', icon: SquareTerminal },
  { kind: 'http', icon: Globe },
] as const

interface TransportChoiceProps {
  value: McpServerForm['transport']
  onChange: (transport: McpServerForm['transport']) => void
}

function TransportChoice({ value, onChange }: TransportChoiceProps) {
  const { t } = useT('agents')
  return (
    <div className="grid gap-2 sm:grid-cols-2">
      {KINDS.map(({ kind, icon: Icon }) => (
        <button
          key={kind}
          type="button"
          aria-pressed={value === kind}
          onClick={() => onChange(kind)}
          className="flex items-start gap-2.5 rounded-card border border-input px-3 py-2.5 text-left hover:bg-surface-hover aria-pressed:border-foreground aria-pressed:bg-accent"
        >
          <Icon size={16} aria-hidden className="mt-0.5 flex-none text-muted-foreground" />
          <span className="min-w-0">
            <span className="block text-label">{t(($) => $.tab_body.mcp_config[`dialog_type_${kind}`])}</span>
            <span className="block text-caption text-muted-foreground">
              {t(($) => $.tab_body.mcp_config[`dialog_type_${kind}_hint`])}
            </span>
          </span>
        </button>
      ))}
    </div>
  )
}

/** Fields that depend on how the server is reached: by a local command or a URL. */
function DetailEditors({ form, onChange }: { form: McpServerForm; onChange: (form: McpServerForm) => void }) {
  const { t } = useT('agents')
  const pair = {
    keyLabel: t(($) => $.tab_body.mcp_config.dialog_key_label),
    valueLabel: t(($) => $.tab_body.mcp_config.dialog_value_label),
  }
  if (form.transport === 'http')
    return (
      <KeyValueEditor
        {...pair}
        label={t(($) => $.tab_body.mcp_config.dialog_headers_label)}
        description={t(($) => $.tab_body.mcp_config.dialog_headers_description)}
        addLabel={t(($) => $.tab_body.mcp_config.dialog_headers_add)}
        removeLabel={t(($) => $.tab_body.mcp_config.dialog_headers_remove)}
        rows={form.headers}
        onChange={(headers) => onChange({ ...form, headers })}
      />
    )
  return (
    <>
      <StringListEditor
        label={t(($) => $.tab_body.mcp_config.dialog_args_label)}
        description={t(($) => $.tab_body.mcp_config.dialog_args_description)}
        addLabel={t(($) => $.tab_body.mcp_config.dialog_args_add)}
        removeLabel={t(($) => $.tab_body.mcp_config.dialog_args_remove)}
        values={form.args}
        onChange={(args) => onChange({ ...form, args })}
      />
      <KeyValueEditor
        {...pair}
        label={t(($) => $.tab_body.mcp_config.dialog_env_label)}
        description={t(($) => $.tab_body.mcp_config.dialog_env_description)}
        addLabel={t(($) => $.tab_body.mcp_config.dialog_env_add)}
        removeLabel={t(($) => $.tab_body.mcp_config.dialog_env_remove)}
        rows={form.env}
        onChange={(env) => onChange({ ...form, env })}
      />
    </>
  )
}
