/*
 * Shows a dialog with one form that creates a property or edits an existing one. All fields read
 * from a single draft: plain fields patch it with `change`, while the type select and the option
 * list hand `edit` a function of the previous draft. Submitting sends the draft through the update
 * or the create mutation, depending on whether a property was passed in. The dialog closes after a
 * successful save and otherwise stays open with what was entered.
 */
import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import { useMergedDraft } from '@quorvel/core/drafts/use-merged-draft.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { propertyUsageListOptions } from '@quorvel/core/properties/property-list.ts'
import { useCreateProperty, useUpdateProperty } from '@quorvel/core/properties/property-mutations.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Dialog, DialogContent } from '@quorvel/ui/components/dialog.tsx'
import { Field, FieldLabel } from '@quorvel/ui/components/field.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Popover, PopoverContent, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '@quorvel/ui/components/select.tsx'
import { Textarea } from '@quorvel/ui/components/textarea.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { useQueryClient } from '@tanstack/react-query'
import { GripVertical, Plus, X } from 'lucide-react'
import { useId, useRef, useState, type RefObject } from 'react'
import { DialogForm } from '../modals/dialog-form.tsx'
import { useSingleChange } from '../platform/use-single-change.ts'
import { ColorPicker } from '../settings/catalog/color-picker.tsx'
import {
  canSaveProperty,
  draftOf,
  ISSUE_PROPERTY_TYPES,
  MAX_OPTIONS_PER_PROPERTY,
  propertyInput,
  type PropertyDraft,
  typeHasOptions,
  withNewOption,
  withType,
} from './property-definition.ts'
import { PropertyIconPicker } from './property-icon-picker.tsx'
import { PropertyIcon } from './property-icon.tsx'
import { PropertyTypeLabel } from './property-type-label.tsx'

/**
 * Limits both the property's name and the name of each option. The browser applies `maxLength` to
 * typing and counts UTF-16 units, so an emoji uses up at least two of the 32.
 */
const MAX_NAME_LENGTH = 32

interface PropertyEditorDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  /** The property to edit. Undefined for a new one. */
  property: Property | undefined
}

/**
 * The ref to the name field is created here because two places need the same one: the dialog
 * content, to focus the field on opening, and the form, to attach it to the input.
 */
export function PropertyEditorDialog({ open, onOpenChange, property }: PropertyEditorDialogProps) {
  const nameField = useRef<HTMLInputElement>(null)
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent initialFocus={nameField} className="sm:max-w-lg">
        <PropertyForm edited={property} nameField={nameField} onClose={() => onOpenChange(false)} />
      </DialogContent>
    </Dialog>
  )
}

interface PropertyFormProps {
  /**
   * Decides the mode of the whole form: undefined means creating, with a type select, while a
   * property means updating it, with its type shown but locked.
   */
  edited: Property | undefined
  nameField: RefObject<HTMLInputElement | null>
  onClose: () => void
}

/** Mounted only while the dialog is open, so that each opening starts with the saved property. */
function PropertyForm({ edited, nameField, onClose }: PropertyFormProps) {
  const { t } = useT('settings')
  const { isRunning: isSaving, run } = useSingleChange()
  // `draft` is what the fields show. `save` takes two callbacks: one that sends the merged draft
  // and one that supplies the property's current state as a draft.
  const { draft, edit, change, save } = useMergedDraft(draftOf(edited))
  const client = useQueryClient()
  // These are query options, not data. The list isn't subscribed to here; saving passes them to
  // `fetchQuery`.
  const current = propertyUsageListOptions(useWorkspaceId())
  const { mutateAsync: create } = useCreateProperty()
  const { mutateAsync: update } = useUpdateProperty()
  // Being busy counts as not saveable, which disables the submit button while a request is running
  // and so keeps a second click from creating the property twice.
  const canSave = !isSaving && canSaveProperty(draft)
  const [nameId, typeId, descriptionId] = [useId(), useId(), useId()]

  // Both requests run inside `run`, together with the message for a failure. The mutations are the
  // `mutateAsync` variants because their promises reject on failure; `mutate` would return at once
  // and the dialog would close before the outcome is known.
  const handleSave = async () => {
    const isSaved = await run(
      async () => {
        // An existing property goes through the merging `save`, since it may have changed
        // elsewhere since the dialog was opened. A new one has no other state to merge with, so
        // its draft is sent directly, along with the type chosen in the form.
        if (edited)
          await save(
            (merged) => update({ id: edited.id, ...propertyInput(merged) }),
            async () => {
              // `fetchQuery` uses cached data if it is still fresh and otherwise requests the
              // list. It rejects when that request fails, so the callback then yields no draft. If
              // the list no longer has the property, the one passed to the dialog serves as the
              // current state.
              const { properties } = await client.fetchQuery(current)
              return draftOf(properties.find(({ id }) => id === edited.id) ?? edited)
            },
          )
        else await create({ type: draft.type, ...propertyInput(draft) })
      },
      t(($) => $.properties.save_failed),
    )
    // Closing unmounts the form and with it the draft, so this has to wait for success. After a
    // failure, the entered values are still there for another attempt.
    if (isSaved) onClose()
  }
  return (
    <DialogForm
      title={edited ? t(($) => $.properties.editor.edit_title) : t(($) => $.properties.editor.create_title)}
      description={t(($) => $.properties.editor.admin_hint)}
      cancelLabel={t(($) => $.properties.editor.cancel)}
      submitLabel={isSaving ? t(($) => $.properties.editor.saving) : t(($) => $.properties.editor.save)}
      isBusy={isSaving}
      disabled={!canSave}
      onCancel={onClose}
      onSubmit={() => void handleSave()}
    >
      <div className="flex items-start gap-3">
        <Field className="w-auto flex-none">
          <FieldLabel>{t(($) => $.properties.editor.icon)}</FieldLabel>
          <IconChoice icon={draft.icon} onChange={(icon) => change({ icon })} />
        </Field>
        <Field>
          <FieldLabel htmlFor={nameId}>{t(($) => $.properties.editor.name)}</FieldLabel>
          <Input
            ref={nameField}
            id={nameId}
            maxLength={MAX_NAME_LENGTH}
            placeholder={t(($) => $.properties.editor.name_placeholder)}
            value={draft.name}
            onChange={({ target }) => change({ name: target.value })}
          />
        </Field>
        <Field className="w-36 flex-none">
          <FieldLabel id={typeId}>{t(($) => $.properties.editor.type)}</FieldLabel>
          {edited ? (
            <TooltipHint label={t(($) => $.properties.editor.type_locked_hint)}>
              <span className="flex h-(--button-height) items-center rounded-md border border-border bg-muted/50 px-3 text-muted-foreground">
                <PropertyTypeLabel type={draft.type} />
              </span>
            </TooltipHint>
          ) : (
            <Select value={draft.type} onValueChange={(type) => type && edit((before) => withType(before, type))}>
              <SelectTrigger aria-labelledby={typeId}>
                <SelectValue>
                  <PropertyTypeLabel type={draft.type} />
                </SelectValue>
              </SelectTrigger>
              <SelectContent>
                {ISSUE_PROPERTY_TYPES.map((type) => (
                  <SelectItem key={type} value={type}>
                    <PropertyTypeLabel type={type} />
                  </SelectItem>
                ))}
              </SelectContent>
            </Select>
          )}
        </Field>
      </div>
      <Field>
        <FieldLabel htmlFor={descriptionId}>{t(($) => $.properties.editor.description)}</FieldLabel>
        <Textarea
          id={descriptionId}
          rows={2}
          placeholder={t(($) => $.properties.editor.description_placeholder)}
          value={draft.description}
          onChange={({ target }) => change({ description: target.value })}
        />
      </Field>
      {typeHasOptions(draft.type) && <OptionLines draft={draft} onChange={edit} />}
    </DialogForm>
  )
}

/**
 * Holds only whether its popover is open. The chosen icon lives in the draft and comes back
 * through `icon`.
 */
function IconChoice({ icon, onChange }: { icon: string; onChange: (icon: string) => void }) {
  const { t } = useT('settings')
  const [open, setOpen] = useState(false)
  const label = t(($) => $.properties.editor.choose_icon)
  // Serves choosing and removing alike: removing passes an empty string, the draft's value for no
  // icon. The popover is controlled, so it has to be closed here explicitly.
  const pick = (next: string) => {
    onChange(next)
    setOpen(false)
  }
  return (
    <Popover open={open} onOpenChange={setOpen}>
      <PopoverTrigger render={<Button variant="outline" size="icon" aria-label={label} value={icon} />}>
        <PropertyIcon property={{ icon }} />
      </PopoverTrigger>
      <PopoverContent align="start">
        <PropertyIconPicker
          value={icon}
          label={label}
          removeLabel={t(($) => $.properties.editor.remove_icon)}
          onSelect={pick}
          onRemove={() => pick('')}
        />
      </PopoverContent>
    </Popover>
  )
}

interface OptionLinesProps {
  draft: PropertyDraft
  /**
   * Takes a function of the previous draft instead of a finished draft, so that a change builds on
   * the draft it is applied to and not on the one this component last rendered.
   */
  onChange: (change: (before: PropertyDraft) => PropertyDraft) => void
}

/**
 * Renders one line per option and keeps no copy of the list. Lines are keyed by the option's id,
 * not by name or position, so an input keeps its focus while its name is typed or another line is
 * removed.
 */
function OptionLines({ draft: { options }, onChange }: OptionLinesProps) {
  const { t } = useT('settings')
  const labelId = useId()
  const addButton = useRef<HTMLButtonElement>(null)
  // Replaces the given fields of one option and leaves its other fields, the other options and
  // their order as they are. For example, `{ name: 'Phone' }` renames the option but keeps its
  // color. An id that isn't in the list changes nothing.
  const changeOption = (id: string, changes: { name?: string; color?: string }) =>
    onChange((before) => ({
      ...before,
      options: before.options.map((option) => (option.id === id ? { ...option, ...changes } : option)),
    }))
  // Doesn't guard against emptying the list itself. The remove button does that by being disabled
  // when one option is left, so another caller would need the same check.
  const remove = (id: string) =>
    onChange((before) => ({ ...before, options: before.options.filter((option) => option.id !== id) }))
  const placeholder = t(($) => $.properties.editor.option_name_placeholder)
  return (
    <Field role="group" aria-labelledby={labelId}>
      <FieldLabel id={labelId}>{t(($) => $.properties.editor.options)}</FieldLabel>
      <ul className="-m-1 flex max-h-72 flex-col gap-1.5 overflow-y-auto p-1">
        {options.map(({ id, name, color }) => (
          <li key={id} className="flex items-center gap-2">
            <GripVertical size={14} aria-hidden className="flex-none text-faint-foreground" />
            <ColorPicker
              value={color}
              onChange={(next) => changeOption(id, { color: next })}
              trigger={
                <button
                  type="button"
                  aria-label={color}
                  className="size-5 flex-none rounded-full"
                  style={{ backgroundColor: color }}
                />
              }
            />
            <Input
              value={name}
              maxLength={MAX_NAME_LENGTH}
              aria-label={placeholder}
              placeholder={placeholder}
              onChange={({ target }) => changeOption(id, { name: target.value })}
              // More options may follow, so Enter doesn't save yet, but leads to the next one.
              onKeyDown={(event) => {
                if (event.key !== 'Enter') return
                // Without this, Enter in a text field submits the surrounding form. It comes
                // before the checks below, so that Enter on an empty name doesn't save either.
                event.preventDefault()
                // An Enter that only confirms an input method's composition must not add a line.
                // Clicking the real button instead of calling `onChange` keeps its limit in force:
                // at `MAX_OPTIONS_PER_PROPERTY` it is disabled, and a disabled button ignores
                // `click()`.
                if (name.trim() !== '' && !isImeComposing(event.nativeEvent)) addButton.current?.click()
              }}
            />
            <IconButton
              size="icon-sm"
              label={t(($) => $.properties.editor.remove_option)}
              disabled={options.length === 1}
              onClick={() => remove(id)}
            >
              <X />
            </IconButton>
          </li>
        ))}
      </ul>
      <Button
        ref={addButton}
        variant="ghost"
        size="sm"
        className="w-fit"
        disabled={options.length >= MAX_OPTIONS_PER_PROPERTY}
        onClick={() => onChange(withNewOption)}
      >
        <Plus />
        {t(($) => $.properties.editor.add_option)}
      </Button>
    </Field>
  )
}
