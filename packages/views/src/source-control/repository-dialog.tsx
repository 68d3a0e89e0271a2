import { useT } from '@quorvel/core/lib/use-t.ts'
import { Dialog, DialogContent } from '@quorvel/ui/components/dialog.tsx'
import { Field, FieldError, FieldLabel } from '@quorvel/ui/components/field.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { useId } from 'react'
import { DialogForm } from '../modals/dialog-form.tsx'
import { useLastWhileOpen } from '../popups/last-while-open.tsx'
import { repeatsAnotherEntry, type RepositoryDraft, type RepositoryEntry } from './repository-edits.ts'

interface RepositoryDialogProps {
  /** The edited repository. The dialog is open while this is set. */
  draft: RepositoryDraft | undefined
  repos: readonly RepositoryEntry[]
  isSaving: boolean
  onChange: (draft: RepositoryDraft) => void
  onClose: () => void
  onSave: (draft: RepositoryDraft) => void
}

/** Adds a repository to the workspace, or changes one. */
export function RepositoryDialog({ draft, repos, isSaving, onChange, onClose, onSave }: RepositoryDialogProps) {
  const { t } = useT('settings')
  const id = useId()
  const shown = useLastWhileOpen(draft !== undefined, draft)
  if (!shown) return null
  const isRepeated = repeatsAnotherEntry(repos, shown)
  const canSave = shown.url.trim() !== '' && !isRepeated
  return (
    <Dialog open={draft !== undefined} onOpenChange={(open) => !open && onClose()}>
      <DialogContent>
        <DialogForm
          title={shown.editing === undefined ? t(($) => $.repositories.add_title) : t(($) => $.repositories.edit_title)}
          cancelLabel={t(($) => $.repositories.cancel)}
          submitLabel={t(($) => $.repositories.save)}
          isBusy={isSaving}
          disabled={!canSave}
          onCancel={onClose}
          onSubmit={() => onSave(shown)}
        >
          <Field invalid={isRepeated}>
            <FieldLabel htmlFor={`${id}-url`}>{t(($) => $.repositories.url_label)}</FieldLabel>
            <Input
              id={`${id}-url`}
              value={shown.url}
              placeholder="https://github.com/organization/repository.git"
              autoComplete="off"
              spellCheck={false}
              aria-invalid={isRepeated || undefined}
              onValueChange={(url) => onChange({ ...shown, url })}
            />
            {isRepeated && <FieldError>{t(($) => $.repositories.duplicate)}</FieldError>}
          </Field>
          <Field>
            <FieldLabel htmlFor={`${id}-description`}>{t(($) => $.repositories.description_label)}</FieldLabel>
            <Input
              id={`${id}-description`}
              value={shown.description}
              onValueChange={(description) => onChange({ ...shown, description })}
            />
          </Field>
        </DialogForm>
      </DialogContent>
    </Dialog>
  )
}
