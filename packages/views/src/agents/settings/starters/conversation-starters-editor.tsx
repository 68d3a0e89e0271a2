import {
  CONVERSATION_STARTER_LIMITS,
  isIncomplete,
  isStarterValid,
  starterLengths,
} from '@quorvel/core/agents/conversation-starters.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import type { AgentStarter } from '@quorvel/core/types/agent.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { FieldError } from '@quorvel/ui/components/field.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Textarea } from '@quorvel/ui/components/textarea.tsx'
import { lockedField } from '@quorvel/ui/lib/field-styles.ts'
import { focusOnMount } from '@quorvel/ui/lib/focus-on-mount.ts'
import { MessageCircle, Pencil, Plus, Trash2 } from 'lucide-react'
import { useRef, useState } from 'react'
import { useFallbackConversationStarters } from '../../../chat/composer/conversation-starter-list.tsx'
import { TextLength } from '../../../settings/auto-save/text-length.tsx'

interface ConversationStartersEditorProps {
  value: readonly AgentStarter[]
  /** Called with the complete list after each change. */
  onChange: (starters: AgentStarter[]) => void
  disabled?: boolean
}

/** Edits an agent's conversation starters, the messages that a new chat suggests. Only one can be edited at a time. */
export function ConversationStartersEditor({ value, onChange, disabled = false }: ConversationStartersEditorProps) {
  const { t } = useT('agents')
  const fallback = useFallbackConversationStarters()
  const [openIndex, setOpenIndex] = useState<number>()
  const open = openIndex === undefined ? undefined : value[openIndex]
  const isBlocked = disabled || (open !== undefined && !isStarterValid(open))
  const add = () => {
    onChange([...value, { label: '', prompt: '' }])
    setOpenIndex(value.length)
  }

  if (value.length === 0)
    return (
      <div className="flex items-center gap-2.5 rounded-card border border-dashed border-input py-2 pr-2 pl-3 text-label font-normal text-muted-foreground">
        <MessageCircle size={16} aria-hidden className="flex-none" />
        <span className="min-w-0 flex-1">
          {t(($) => $.conversation_starters.defaults_summary, { count: fallback.length })}
        </span>
        <Button variant="outline" size="sm" disabled={disabled} onClick={add}>
          <Plus />
          {t(($) => $.conversation_starters.customize)}
        </Button>
      </div>
    )
  return (
    <div className="flex flex-col gap-1.5">
      {value.map((starter, index) =>
        index === openIndex ? (
          <StarterForm
            key={index}
            starter={starter}
            number={index + 1}
            disabled={disabled}
            onChange={(next) => onChange(value.with(index, next))}
            onRemove={() => {
              onChange(value.toSpliced(index, 1))
              setOpenIndex(undefined)
            }}
            onDone={() => setOpenIndex(undefined)}
          />
        ) : (
          <StarterRow
            key={index}
            starter={starter}
            number={index + 1}
            disabled={isBlocked}
            onEdit={() => setOpenIndex(index)}
          />
        ),
      )}
      <div className="flex min-h-(--button-height-sm) items-center justify-between gap-2">
        {value.length < CONVERSATION_STARTER_LIMITS.count && (
          <Button variant="ghost" size="sm" className="-ml-2" disabled={isBlocked} onClick={add}>
            <Plus />
            {t(($) => $.conversation_starters.add)}
          </Button>
        )}
        <span className="ml-auto text-caption text-muted-foreground tabular-nums">
          {value.length} / {CONVERSATION_STARTER_LIMITS.count}
        </span>
      </div>
      {value.some(isIncomplete) && <FieldError>{t(($) => $.conversation_starters.incomplete)}</FieldError>}
    </div>
  )
}

interface StarterProps {
  starter: AgentStarter
  /** The starter's number in the list, starting at 1. */
  number: number
  disabled: boolean
}

function StarterRow({ starter, number, disabled, onEdit }: StarterProps & { onEdit: () => void }) {
  const { t } = useT('agents')
  const [label, prompt] = [starter.label.trim(), starter.prompt.trim()]
  return (
    <div className="flex items-center gap-2 rounded-card border border-surface-border py-1.5 pr-1.5 pl-3">
      <div className="min-w-0 flex-1">
        <p className={label ? 'truncate text-label' : 'truncate text-label text-muted-foreground'}>
          {label || t(($) => $.conversation_starters.untitled)}
        </p>
        {prompt && <p className="truncate text-caption text-muted-foreground">{prompt}</p>}
      </div>
      <IconButton label={t(($) => $.conversation_starters.edit, { number })} disabled={disabled} onClick={onEdit}>
        <Pencil />
      </IconButton>
    </div>
  )
}

interface StarterFormProps extends StarterProps {
  onChange: (starter: AgentStarter) => void
  onRemove: () => void
  onDone: () => void
}

function StarterForm({ starter, number, disabled, onChange, onRemove, onDone }: StarterFormProps) {
  const { t } = useT('agents')
  const { label, prompt } = starterLengths(starter)
  const promptField = useRef<HTMLTextAreaElement>(null)
  return (
    <div className="flex flex-col gap-2 rounded-card border border-surface-border p-2.5">
      <Input
        ref={focusOnMount}
        value={starter.label}
        aria-invalid={label > CONVERSATION_STARTER_LIMITS.label || undefined}
        {...lockedField(disabled)}
        aria-label={t(($) => $.conversation_starters.item_label, { number })}
        placeholder={t(($) => $.conversation_starters.label_placeholder)}
        onValueChange={(text) => onChange({ ...starter, label: text })}
        onKeyDown={(event) => {
          if (event.key !== 'Enter' || isImeComposing(event.nativeEvent)) return
          event.preventDefault()
          promptField.current?.focus()
        }}
      />
      <TextLength text={{ length: label, maxLength: CONVERSATION_STARTER_LIMITS.label }} />
      <Textarea
        ref={promptField}
        rows={3}
        value={starter.prompt}
        aria-invalid={prompt > CONVERSATION_STARTER_LIMITS.prompt || undefined}
        {...lockedField(disabled)}
        aria-label={t(($) => $.conversation_starters.prompt_label, { number })}
        placeholder={t(($) => $.conversation_starters.prompt_placeholder)}
        className="resize-y"
        onChange={({ target }) => onChange({ ...starter, prompt: target.value })}
      />
      <TextLength text={{ length: prompt, maxLength: CONVERSATION_STARTER_LIMITS.prompt }} />
      <div className="flex items-center justify-between">
        <Button
          variant="ghost"
          size="sm"
          className="text-destructive"
          disabled={disabled}
          aria-label={t(($) => $.conversation_starters.remove, { number })}
          onClick={onRemove}
        >
          <Trash2 />
          {t(($) => $.conversation_starters.remove_short)}
        </Button>
        <Button variant="outline" size="sm" disabled={!isStarterValid(starter)} onClick={onDone}>
          {t(($) => $.conversation_starters.done)}
        </Button>
      </div>
    </div>
  )
}
