/*
 * Shows the dialog in which a status is created or edited. The form starts with a draft of the
 * existing status, or of defaults and the chosen category, and its controls change only this
 * draft. The preview icons are drawn from the draft too. Saving sends all fields of a new status,
 * but only the changed fields of an existing one. The dialog closes after success and stays open
 * with the draft after a failure.
 */
import { PALETTE_PRESETS } from '@quorvel/core/appearance/palette.ts'
import { useMergedDraft } from '@quorvel/core/drafts/use-merged-draft.ts'
import { useCreateIssueStatus, useUpdateIssueStatus } from '@quorvel/core/issue-statuses/status-mutations.ts'
import { ALL_STATUSES, normalizeIssueStatusCategory } from '@quorvel/core/issues/status-category.ts'
import { changedFields } from '@quorvel/core/lib/changed-fields.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import type { IssueStatus, IssueStatusCategory } from '@quorvel/core/types/issue.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { Dialog, DialogContent } from '@quorvel/ui/components/dialog.tsx'
import { Field, FieldDescription, FieldLabel } from '@quorvel/ui/components/field.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '@quorvel/ui/components/select.tsx'
import { Textarea } from '@quorvel/ui/components/textarea.tsx'
import { useId } from 'react'
import { toast } from 'sonner'
import { DialogForm } from '../modals/dialog-form.tsx'
import { ISSUE_STATUS_ICONS, type StatusShape } from '../issues/glyphs/status-drawings.tsx'
import { StatusIcon } from '../issues/glyphs/status-icon.tsx'
import { useSingleChange } from '../platform/use-single-change.ts'
import { ColorPicker } from '../settings/catalog/color-picker.tsx'

/**
 * The inputs apply these limits to the text as typed, before it is trimmed. Browsers count UTF-16
 * units, so many emoji take two.
 */
const [MAX_NAME_LENGTH, MAX_DESCRIPTION_LENGTH] = [64, 256]
/** A placeholder that matches no existing status, so that the icon depends only on the chosen category and shape. */
const NEW_STATUS = 'new-status'

interface StatusEditorDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  /** The status to edit. Undefined when creating one. */
  status: IssueStatus | undefined
  /** The category of a new status. */
  category: IssueStatusCategory | undefined
}

/**
 * Cancelling and a successful save go through onClose, while the dialog reports other ways of
 * closing, such as Escape, itself. Both end in onOpenChange, so the parent alone decides whether
 * the dialog is open.
 */
export const StatusEditorDialog = ({ open, onOpenChange, status, category }: StatusEditorDialogProps) => (
  <Dialog open={open} onOpenChange={onOpenChange}>
    <DialogContent className="sm:max-w-md">
      <StatusForm edited={status} category={category} onClose={() => onOpenChange(false)} />
    </DialogContent>
  </Dialog>
)

/**
 * Replaces missing values with empty strings, because the controls need a string. The category of
 * an existing status takes precedence over the preset one, and unstarted is used if normalizing
 * gives no category.
 */
const draftOf = (status: IssueStatus | undefined, category: IssueStatusCategory | undefined) => ({
  name: status?.name ?? '',
  description: status?.description ?? '',
  category: normalizeIssueStatusCategory(status?.category ?? category) ?? ('unstarted' as const),
  // A status that was created together with a workflow has no colour. Its icon takes the colour of the category.
  color: status ? (status.color ?? '') : PALETTE_PRESETS.blue,
  // A newer version of the application may have stored an icon that this version doesn't know. Saving must not remove it.
  icon: status?.icon ?? '',
})

/**
 * Is applied to both the saved and the current values, so that they are compared in the same form.
 * If the user only adds a space after Waiting, both sides give Waiting and the name isn't sent.
 * The category is left out because it is fixed once the status exists.
 */
const statusInput = ({ name, description, color, icon }: ReturnType<typeof draftOf>) => ({
  name: name.trim(),
  description: description.trim(),
  color,
  icon,
})

interface StatusFormProps extends Pick<StatusEditorDialogProps, 'category'> {
  /**
   * Decides what saving does: undefined creates a status, a value updates that status.
   */
  edited: IssueStatus | undefined
  onClose: () => void
}

/** Mounts each time the dialog opens, so that the form starts with the saved values. */
function StatusForm({ edited, category: preset, onClose }: StatusFormProps) {
  const { t } = useT('settings')
  const { isRunning: isSaving, run } = useSingleChange()
  // Is worked out in each render. If the parent passes a changed status while the form is open,
  // the draft hook and the comparison on saving both get the new values.
  const saved = draftOf(edited, preset)
  const { draft, change, isEdited } = useMergedDraft(saved)
  const { mutateAsync: create } = useCreateIssueStatus()
  const { mutateAsync: update } = useUpdateIssueStatus()
  const [nameId, categoryId, descriptionId, colorId, iconId] = [useId(), useId(), useId(), useId(), useId()]
  // These are the values to send. The inputs show the untrimmed draft instead, since trimming
  // while typing would remove the space between two words as soon as it is entered.
  const fields = statusInput(draft)
  const { name } = fields
  // If the stored icon isn't among the known shapes, this is an empty string and the default
  // button looks pressed. The draft still has the stored icon, and only a click on one of the
  // buttons replaces it.
  const shownIcon = ISSUE_STATUS_ICONS.find((shape) => shape === draft.icon) ?? ''

  // The keyboard shortcut in the description calls this directly and isn't stopped by the disabled
  // submit button. The name is therefore checked here as well. It is already trimmed, so a name of
  // spaces counts as empty.
  const save = async () => {
    if (!name) return
    // The result tells whether the change succeeded. The dialog must not close otherwise, because
    // the draft would be lost with the form.
    const isSaved = await run(
      async () => {
        // An existing status without edits causes no request.
        if (!edited) {
          // The category is added here because statusInput leaves it out. The key is taken from
          // the response, and without one there is no success message.
          const { key } = await create({ ...fields, category: draft.category })
          if (key) toast.success(t(($) => $.issue_statuses.editor.created, { key }))
        } else if (isEdited) await update({ id: edited.id, ...changedFields(statusInput(saved), fields) })
      },
      t(($) => $.issue_statuses.editor.save_failed),
    )
    if (isSaved) onClose()
  }
  // Draws a shape in the category and colour of the draft, so all previews change with them. An
  // empty string stands for the default shape and is passed on as null.
  const glyph = (icon: StatusShape | '') => (
    <StatusIcon
      status={NEW_STATUS}
      category={draft.category}
      color={draft.color}
      icon={icon || null}
      className="size-4"
    />
  )
  return (
    <DialogForm
      title={edited ? t(($) => $.issue_statuses.editor.edit_title) : t(($) => $.issue_statuses.editor.create_title)}
      cancelLabel={t(($) => $.issue_statuses.editor.cancel)}
      submitLabel={isSaving ? t(($) => $.issue_statuses.editor.saving) : t(($) => $.issue_statuses.editor.save)}
      isBusy={isSaving}
      disabled={!name}
      onCancel={onClose}
      onSubmit={() => void save()}
    >
      <Field>
        <FieldLabel htmlFor={nameId}>{t(($) => $.issue_statuses.editor.name)}</FieldLabel>
        <Input
          id={nameId}
          maxLength={MAX_NAME_LENGTH}
          placeholder={t(($) => $.issue_statuses.editor.name_placeholder)}
          value={draft.name}
          onChange={({ target }) => change({ name: target.value })}
        />
        {edited && (
          <FieldDescription>{t(($) => $.issue_statuses.editor.key_hint, { key: edited.key })}</FieldDescription>
        )}
      </Field>
      <Field>
        <FieldLabel id={categoryId}>{t(($) => $.issue_statuses.editor.category)}</FieldLabel>
        <Select
          value={draft.category}
          disabled={edited !== undefined}
          onValueChange={(next) => next && change({ category: next })}
        >
          <SelectTrigger aria-labelledby={categoryId}>
            <SelectValue>{t(($) => $.issue_statuses.category_labels[draft.category])}</SelectValue>
          </SelectTrigger>
          <SelectContent>
            {ALL_STATUSES.map((category) => (
              <SelectItem key={category} value={category}>
                {t(($) => $.issue_statuses.category_labels[category])}
              </SelectItem>
            ))}
          </SelectContent>
        </Select>
        <FieldDescription>
          {edited
            ? t(($) => $.issue_statuses.editor.category_locked)
            : t(($) => $.issue_statuses.categories[draft.category])}
        </FieldDescription>
      </Field>
      <Field>
        <FieldLabel htmlFor={descriptionId}>{t(($) => $.issue_statuses.editor.description)}</FieldLabel>
        <Textarea
          id={descriptionId}
          rows={3}
          maxLength={MAX_DESCRIPTION_LENGTH}
          placeholder={t(($) => $.issue_statuses.editor.description_placeholder)}
          value={draft.description}
          onChange={({ target }) => change({ description: target.value })}
          onKeyDown={(event) => {
            // Enter alone must still start a new line, so saving needs Ctrl or Command as well.
            // While an input method is composing text, Enter belongs to the composition and must
            // not save.
            if (event.key !== 'Enter' || !(event.ctrlKey || event.metaKey) || isImeComposing(event.nativeEvent)) return
            // Keeps the browser from also applying its own action for this key.
            event.preventDefault()
            void save()
          }}
        />
      </Field>
      <Field>
        <FieldLabel id={colorId}>{t(($) => $.issue_statuses.editor.color)}</FieldLabel>
        <ColorPicker
          value={draft.color}
          onChange={(color) => change({ color })}
          trigger={
            <Button variant="outline" aria-labelledby={colorId} className="w-fit font-mono text-caption font-normal">
              {glyph(shownIcon)}
              {draft.color.toUpperCase()}
            </Button>
          }
        />
      </Field>
      <Field>
        <FieldLabel id={iconId}>{t(($) => $.issue_statuses.editor.icon)}</FieldLabel>
        <div role="group" aria-labelledby={iconId} className="flex flex-wrap gap-1">
          <Button
            variant="outline"
            size="sm"
            aria-pressed={shownIcon === ''}
            className="aria-pressed:bg-accent"
            onClick={() => change({ icon: '' })}
          >
            {t(($) => $.issue_statuses.editor.icon_shapes.default)}
          </Button>
          {ISSUE_STATUS_ICONS.map((shape) => {
            // The button shows only a drawing, so the name of the shape serves as both its
            // accessible label and its tooltip.
            const label = t(($) => $.issue_statuses.editor.icon_shapes[shape])
            return (
              <DeferredTooltip
                key={shape}
                content={label}
                trigger={
                  <Button
                    variant="outline"
                    size="icon-sm"
                    aria-label={label}
                    aria-pressed={shownIcon === shape}
                    className="aria-pressed:bg-accent"
                    onClick={() => change({ icon: shape })}
                  >
                    {glyph(shape)}
                  </Button>
                }
              />
            )
          })}
        </div>
      </Field>
    </DialogForm>
  )
}
