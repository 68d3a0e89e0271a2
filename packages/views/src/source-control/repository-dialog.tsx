import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { Field, FieldError, FieldLabel } from '@quorvel/ui/components/field.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { useId, type SyntheticEvent } from 'react'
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
  const submit = (event: SyntheticEvent) => {
    event.preventDefault()
    if (canSave && !isSaving) onSave(shown)
  }
  return (
    <Dialog open={draft !== undefined} isBusy={isSaving} onOpenChange={(open) => !open && onClose()}>
      <DialogContent>
        <form className="contents" onSubmit={submit}>
          <DialogHeader>
            <DialogTitle>
              {shown.editing === undefined ? t(($) => $.repositories.add_title) : t(($) => $.repositories.edit_title)}
            </DialogTitle>
          </DialogHeader>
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
          <DialogFooter>
            <Button variant="outline" disabled={isSaving} onClick={onClose}>
              {t(($) => $.repositories.cancel)}
            </Button>
            <Button type="submit" disabled={!canSave} loading={isSaving}>
              {t(($) => $.repositories.save)}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  )
}
