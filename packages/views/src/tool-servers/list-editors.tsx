import type { KeyValueRow } from '@quorvel/core/tool-servers/server-document.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Plus, Trash2 } from 'lucide-react'
import { useId, useRef, useState, type ReactNode } from 'react'
import { flushSync } from 'react-dom'
import { addOnEnter } from '../modals/add-on-enter.ts'

interface ListEditorProps {
  label: string
  description: string
  addLabel: string
  /** The accessible name of the remove buttons. The position in the list is added to it. */
  removeLabel: string
}

interface EditorFrameProps extends Omit<ListEditorProps, 'removeLabel'> {
  onAdd: () => void
  /** Called for Enter in the last field of an entry. By default, it does the same as the add button. */
  onEnter?: () => void
  children: ReactNode
}

function EditorFrame({ label, description, addLabel, onAdd, onEnter, children }: EditorFrameProps) {
  const id = useId()
  const addButton = useRef<HTMLButtonElement>(null)
  return (
    // The group handles Enter, because the key must work in each of its fields.
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions
    <div
      role="group"
      aria-labelledby={id}
      className="flex flex-col gap-2"
      onKeyDown={(event) => addOnEnter(event, onEnter ?? (() => addButton.current?.click()))}
    >
      <div className="flex items-end justify-between gap-4">
        <div className="min-w-0">
          <div id={id} className="text-label">
            {label}
          </div>
          <p className="text-caption text-pretty text-muted-foreground">{description}</p>
        </div>
        <Button ref={addButton} variant="ghost" size="sm" className="flex-none" onClick={onAdd}>
          <Plus />
          {addLabel}
        </Button>
      </div>
      {children}
    </div>
  )
}

interface RowProps {
  removeLabel: string
  onRemove: () => void
  children: ReactNode
}

const Row = ({ removeLabel, onRemove, children }: RowProps) => (
  <div className="flex items-center gap-2">
    {children}
    <IconButton label={removeLabel} onClick={onRemove}>
      <Trash2 />
    </IconButton>
  </div>
)

const field = { autoComplete: 'off', spellCheck: false, className: 'font-mono text-label font-normal' } as const

interface StringListEditorProps extends ListEditorProps {
  values: readonly string[]
  onChange: (values: string[]) => void
}

export function StringListEditor({ values, onChange, removeLabel, ...frame }: StringListEditorProps) {
  // Enter shows a field for the next value. The field isn't in `values` until something is typed. Otherwise the tool server
  // would be started with an empty argument.
  const [hasNextField, setNextField] = useState(false)
  const nextField = useRef<HTMLInputElement>(null)
  const showNextField = () => {
    flushSync(() => setNextField(true))
    nextField.current?.focus()
  }
  const change = (at: number, ...replacement: string[]) => {
    if (at === values.length) setNextField(false)
    onChange(values.toSpliced(at, 1, ...replacement))
  }
  return (
    <EditorFrame {...frame} onAdd={() => onChange([...values, ''])} onEnter={showNextField}>
      {[...values, ...(hasNextField ? [''] : [])].map((value, at) => (
        <Row key={at} removeLabel={`${removeLabel} ${at + 1}`} onRemove={() => change(at)}>
          <Input
            {...field}
            ref={at === values.length ? nextField : undefined}
            value={value}
            aria-label={`${frame.label} ${at + 1}`}
            onValueChange={(next) => change(at, next)}
          />
        </Row>
      ))}
    </EditorFrame>
  )
}

interface KeyValueEditorProps extends ListEditorProps {
  keyLabel: string
  valueLabel: string
  rows: readonly KeyValueRow[]
  onChange: (rows: KeyValueRow[]) => void
}

export const KeyValueEditor = ({
  rows,
  onChange,
  removeLabel,
  keyLabel,
  valueLabel,
  ...frame
}: KeyValueEditorProps) => (
  <EditorFrame {...frame} onAdd={() => onChange([...rows, { key: '', value: '' }])}>
    {rows.map((row, at) => (
      <Row key={at} removeLabel={`${removeLabel} ${at + 1}`} onRemove={() => onChange(rows.toSpliced(at, 1))}>
        <div className="grid min-w-0 flex-1 gap-2 sm:grid-cols-2">
          <Input
            {...field}
            value={row.key}
            placeholder={keyLabel}
            aria-label={`${frame.label}: ${keyLabel} ${at + 1}`}
            onValueChange={(key) => onChange(rows.with(at, { ...row, key }))}
          />
          <Input
            {...field}
            value={row.value}
            placeholder={valueLabel}
            aria-label={`${frame.label}: ${valueLabel} ${at + 1}`}
            onValueChange={(value) => onChange(rows.with(at, { ...row, value }))}
          />
        </div>
      </Row>
    ))}
  </EditorFrame>
)
