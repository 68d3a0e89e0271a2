import { PALETTE_PRESETS } from '@quorvel/core/appearance/palette.ts'
import { useMergedDraft } from '@quorvel/core/drafts/use-merged-draft.ts'
import { useCreateLabel, useUpdateLabel } from '@quorvel/core/labels/label-mutations.ts'
import type { LabelCatalog } from '@quorvel/core/labels/keys.ts'
import { changedFields } from '@quorvel/core/lib/changed-fields.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { WorkspaceLabel } from '@quorvel/core/types/issue.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Dialog, DialogContent } from '@quorvel/ui/components/dialog.tsx'
import { Field, FieldLabel } from '@quorvel/ui/components/field.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Textarea } from '@quorvel/ui/components/textarea.tsx'
import { useId } from 'react'
import { DialogForm } from '../modals/dialog-form.tsx'
import { useSingleChange } from '../platform/use-single-change.ts'
import { ColorPicker } from '../settings/catalog/color-picker.tsx'

const MAX_NAME_LENGTH = 32

interface LabelEditorDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  resourceType: LabelCatalog
  /** The label to edit. If undefined, a new one is created. */
  label: WorkspaceLabel | undefined
}

export const LabelEditorDialog = ({ open, onOpenChange, resourceType, label }: LabelEditorDialogProps) => (
  <Dialog open={open} onOpenChange={onOpenChange}>
    <DialogContent className="sm:max-w-md">
      <LabelForm edited={label} resourceType={resourceType} onClose={() => onOpenChange(false)} />
    </DialogContent>
  </Dialog>
)

const draftOf = (label: WorkspaceLabel | undefined) => ({
  name: label?.name ?? '',
  description: label?.description ?? '',
  color: label?.color ?? PALETTE_PRESETS.blue,
})

const labelInput = ({ name, description, color }: ReturnType<typeof draftOf>) => ({
  name: name.trim(),
  description: description.trim(),
  color,
})

interface LabelFormProps {
  edited: WorkspaceLabel | undefined
  resourceType: LabelCatalog
  onClose: () => void
}

/** Mounted only while the dialog is open, so that each opening starts with the saved label. */
function LabelForm({ edited, resourceType, onClose }: LabelFormProps) {
  const { t } = useT('settings')
  const { isRunning: isSaving, run } = useSingleChange()
  const saved = draftOf(edited)
  const { draft, change, isEdited } = useMergedDraft(saved)
  const { name, description, color } = draft
  const { mutateAsync: create } = useCreateLabel()
  const { mutateAsync: update } = useUpdateLabel()
  const canSave = !isSaving && name.trim() !== ''
  const [nameId, descriptionId, colorId] = [useId(), useId(), useId()]

  const save = async () => {
    const fields = labelInput(draft)
    const isSaved = await run(
      async () => {
        if (!edited) await create({ resource_type: resourceType, ...fields })
        else if (isEdited)
          await update({
            id: edited.id,
            resource_type: edited.resource_type ?? resourceType,
            ...changedFields(labelInput(saved), fields),
          })
      },
      t(($) => $.labels.save_failed),
    )
    if (isSaved) onClose()
  }
  return (
    <DialogForm
      title={edited ? t(($) => $.labels.editor.edit_title) : t(($) => $.labels.editor.create_title)}
      description={t(($) => $.labels.editor.scope_hint, { scope: t(($) => $.labels.scopes[resourceType]) })}
      cancelLabel={t(($) => $.labels.editor.cancel)}
      submitLabel={isSaving ? t(($) => $.labels.editor.saving) : t(($) => $.labels.editor.save)}
      isBusy={isSaving}
      disabled={!canSave}
      onCancel={onClose}
      onSubmit={() => void save()}
    >
      <Field>
        <FieldLabel htmlFor={nameId}>{t(($) => $.labels.editor.name)}</FieldLabel>
        <Input
          id={nameId}
          maxLength={MAX_NAME_LENGTH}
          placeholder={t(($) => $.labels.editor.name_placeholder)}
          value={name}
          onChange={({ target }) => change({ name: target.value })}
        />
      </Field>
      <Field>
        <FieldLabel htmlFor={descriptionId}>{t(($) => $.labels.editor.description)}</FieldLabel>
        <Textarea
          id={descriptionId}
          rows={3}
          placeholder={t(($) => $.labels.editor.description_placeholder)}
          value={description}
          onChange={({ target }) => change({ description: target.value })}
        />
      </Field>
      <Field>
        <FieldLabel id={colorId}>{t(($) => $.labels.editor.color)}</FieldLabel>
        <ColorPicker
          value={color}
          onChange={(next) => change({ color: next })}
          trigger={
            <Button variant="outline" aria-labelledby={colorId} className="w-fit font-mono text-caption font-normal">
              <span aria-hidden className="size-4 rounded-full" style={{ backgroundColor: color }} />
              {color.toUpperCase()}
            </Button>
          }
        />
      </Field>
    </DialogForm>
  )
}
