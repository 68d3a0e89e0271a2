import { isSameValue } from '@quorvel/core/lib/is-same-value.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useState } from 'react'
import {
  CustomPropertyValueInput,
  type CustomPropertyValueInputProps,
} from '../../properties/custom-property-value-input.tsx'
import { isTypedProperty, listOf } from '../../properties/property-types.ts'
import { DueDatePicker, StartDatePicker } from '../pickers/issue-date-pickers.tsx'
import type { BatchEditor, BatchMenuItemsProps } from './batch-menu-items.tsx'
import { sharedValue } from './common-issue-fields.ts'

interface BatchValueEditorProps extends Pick<BatchMenuItemsProps, 'issues' | 'onUpdate'> {
  editor: BatchEditor
  open: boolean
  onOpenChange: (open: boolean) => void
  onValues: PropertyEditorProps['onValues']
}

/** A picker for a value that doesn't fit into the menu. It opens at the position of the "more" button. */
export function BatchValueEditor({ editor, issues, onUpdate, onValues, ...popup }: BatchValueEditorProps) {
  const place = {
    ...popup,
    align: 'end' as const,
    trigger: '',
    triggerRender: (
      <button type="button" aria-hidden tabIndex={-1} className="pointer-events-none absolute inset-0 opacity-0" />
    ),
  }
  if (editor.kind === 'start_date')
    return (
      <StartDatePicker
        {...place}
        startDate={sharedValue(issues, (issue) => issue.start_date ?? null)}
        onUpdate={onUpdate}
      />
    )
  if (editor.kind === 'due_date')
    return (
      <DueDatePicker {...place} dueDate={sharedValue(issues, (issue) => issue.due_date ?? null)} onUpdate={onUpdate} />
    )

  return <PropertyEditor {...place} {...{ issues, onValues }} property={editor.property} />
}

interface PropertyEditorProps extends Omit<CustomPropertyValueInputProps, 'value' | 'partly' | 'onChange'> {
  issues: readonly Issue[]
  /** Saves a value for each issue, by issue id. Resolves to whether the server has accepted all of them. */
  onValues: (propertyId: string, values: ReadonlyMap<string, unknown>) => Promise<boolean>
}

/** Edits a custom property. If it has several entries, each issue keeps its own, and only the ticked or unticked one changes. */
function PropertyEditor({ issues, onValues, ...input }: PropertyEditorProps) {
  const { t } = useT('issues')
  const { id, type } = input.property
  const hasEntries = type.startsWith('multi_')
  // The values that were saved last, used while the editor is open. The issues are updated later, one after another.
  // Until then, a second option would be added to an outdated value, and the first one would be lost.
  const [written, setWritten] = useState<{ issues: readonly Issue[]; values: ReadonlyMap<string, unknown> }>()
  if (written && !input.open && written.issues !== issues) setWritten(undefined)
  const valueOf = (issue: Issue) => (written ? written.values.get(issue.id) : issue.properties?.[id])

  const entries = [...new Set(issues.flatMap((issue) => listOf(valueOf(issue))))]
  const shared = entries.filter((entry) => issues.every((issue) => listOf(valueOf(issue)).includes(entry)))
  // Typed entries have no checkbox that could show that only some issues have them, so all are listed.
  const shown = isTypedProperty(input.property) ? entries : shared

  /** Adds and removes the entries that the person has changed. */
  const changed = (value: unknown, next: readonly unknown[]) => {
    const kept = listOf(value).filter((entry) => next.includes(entry) || !shown.includes(entry))
    const added = next.filter((entry) => !shown.includes(entry) && !kept.includes(entry))
    return kept.length + added.length > 0 ? [...kept, ...added] : undefined
  }
  const change = async (next: unknown) => {
    const values = new Map(
      issues.map((issue) => [issue.id, hasEntries ? changed(valueOf(issue), listOf(next)) : next] as const),
    )
    const others = issues.filter((issue) => !isSameValue(values.get(issue.id), valueOf(issue)))
    if (others.length === 0) return
    const latest = { issues, values }
    setWritten(latest)
    const isApplied = await onValues(id, new Map(others.map((issue) => [issue.id, values.get(issue.id)])))
    if (isApplied) return
    setWritten((current) => (current === latest ? undefined : current))
    // The error makes the editor keep the typed text.
    if (isTypedProperty(input.property)) throw new Error(t(($) => $.batch.update_failed))
  }
  return (
    <CustomPropertyValueInput
      // Resets the field when other issues are selected, because it keeps a text that couldn't be saved. The ids are
      // sorted, because saving a value can change the order of the issues while the next one is being typed.
      key={issues
        .map((issue) => issue.id)
        .toSorted()
        .join()}
      {...input}
      value={hasEntries ? shown : sharedValue(issues, valueOf)}
      partly={entries.filter((entry) => !shared.includes(entry))}
      onChange={change}
    />
  )
}
