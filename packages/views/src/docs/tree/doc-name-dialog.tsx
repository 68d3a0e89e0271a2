import { docTreeOptions } from '@quorvel/core/docs/doc-data.ts'
import { useCreateDocFolder, useRenameDocFolder, useUpdateDoc } from '@quorvel/core/docs/doc-mutations.ts'
import type { DocTreeItem } from '@quorvel/core/docs/doc-tree.ts'
import { useMergedDraft } from '@quorvel/core/drafts/use-merged-draft.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { Dialog, DialogContent } from '@quorvel/ui/components/dialog.tsx'
import { Field, FieldLabel } from '@quorvel/ui/components/field.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { useQuery } from '@tanstack/react-query'
import { useId, useRef, type RefObject } from 'react'
import { DialogForm } from '../../modals/dialog-form.tsx'
import { useSingleChange } from '../../platform/use-single-change.ts'
import { useLastWhileOpen } from '../../popups/last-while-open.tsx'

/** What the dialog does: it either renames `target` or creates a folder in `parentId`. */
export type DocNameForm = { target: DocTreeItem } | { parentId: string | null }

interface DocNameDialogProps {
  /** The dialog is open while this is set. */
  form: DocNameForm | undefined
  onClose: () => void
}

export function DocNameDialog({ form, onClose }: DocNameDialogProps) {
  const shown = useLastWhileOpen(form !== undefined, form)
  const field = useRef<HTMLInputElement>(null)
  return (
    <Dialog open={form !== undefined} onOpenChange={(open) => !open && onClose()}>
      <DialogContent initialFocus={field}>
        {shown && <NameForm form={shown} field={field} onClose={onClose} />}
      </DialogContent>
    </Dialog>
  )
}

interface NameFormProps {
  form: DocNameForm
  field: RefObject<HTMLInputElement | null>
  onClose: () => void
}

function NameForm({ form, field, onClose }: NameFormProps) {
  const { t } = useT('docs')
  const { isRunning, run } = useSingleChange()
  const { data: tree } = useQuery({ ...docTreeOptions(useWorkspaceId()), enabled: false })
  const { mutateAsync: updateDoc } = useUpdateDoc()
  const { mutateAsync: renameFolder } = useRenameDocFolder()
  const { mutateAsync: createFolder } = useCreateDocFolder()
  const target = 'target' in form ? form.target : undefined
  const items = target?.kind === 'folder' ? tree?.folders : tree?.docs
  const saved = (items?.find(({ id }) => id === target?.item.id) ?? target?.item)?.title ?? ''
  const { draft: name, edit } = useMergedDraft(saved)
  const fieldId = useId()
  const title = name.trim()

  const save = () => {
    if (!target) return createFolder({ title, parentId: 'parentId' in form ? form.parentId : null })
    const { id } = target.item
    if (target.kind === 'folder') return renameFolder({ id, title })
    // The document may have been saved since the dialog was opened, and the server can refuse an old revision.
    const { revision } = tree?.docs.find((doc) => doc.id === id) ?? target.item
    return updateDoc({ id, title, baseRevision: revision })
  }
  const submit = async () => {
    const failure = t(($) => $.errors.save)
    if (title === saved || (await run(save, failure))) onClose()
  }
  return (
    <DialogForm
      title={target ? t(($) => $.actions.rename) : t(($) => $.actions.new_folder)}
      cancelLabel={t(($) => $.actions.cancel)}
      submitLabel={target ? t(($) => $.actions.rename) : t(($) => $.actions.new)}
      isBusy={isRunning}
      disabled={title === ''}
      onCancel={onClose}
      onSubmit={() => void submit()}
    >
      <Field>
        <FieldLabel htmlFor={fieldId}>{t(($) => $.editor.title_label)}</FieldLabel>
        <Input
          ref={field}
          id={fieldId}
          maxLength={target?.kind === 'doc' ? 300 : 200}
          value={name}
          onValueChange={(next) => edit(() => next)}
        />
      </Field>
    </DialogForm>
  )
}
