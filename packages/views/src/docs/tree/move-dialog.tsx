import { docTreeOptions } from '@quorvel/core/docs/doc-data.ts'
import { useMoveDoc, useMoveDocFolder } from '@quorvel/core/docs/doc-mutations.ts'
import { canMoveFolder, flattenFolders } from '@quorvel/core/docs/doc-tree.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { useQuery } from '@tanstack/react-query'
import { BookOpen, Check, Folder } from 'lucide-react'
import { useMemo, useState, type KeyboardEvent } from 'react'
import { useSingleChange } from '../../platform/use-single-change.ts'
import { useLastWhileOpen } from '../../popups/last-while-open.tsx'

export interface MoveTarget {
  kind: 'doc' | 'folder'
  id: string
  title: string
}

interface MoveDialogProps {
  /** The document or folder to move. The dialog is open while it is set. */
  target: MoveTarget | undefined
  onOpenChange: (open: boolean) => void
}

/** A dialog that moves a document or folder to another folder. */
export function MoveDialog({ target, onOpenChange }: MoveDialogProps) {
  const shown = useLastWhileOpen(target !== undefined, target)
  return (
    <Dialog open={target !== undefined} onOpenChange={onOpenChange}>
      <DialogContent>{shown && <MoveForm target={shown} onClose={() => onOpenChange(false)} />}</DialogContent>
    </Dialog>
  )
}

interface MoveFormProps {
  target: MoveTarget
  onClose: () => void
}

function MoveForm({ target: { kind, id, title }, onClose }: MoveFormProps) {
  const { t } = useT('docs')
  const { isRunning, run } = useSingleChange()
  const { data: tree } = useQuery(docTreeOptions(useWorkspaceId()))
  const { mutateAsync: moveDoc } = useMoveDoc()
  const { mutateAsync: moveFolder } = useMoveDocFolder()
  /** The id of the selected folder, or null for the top level. Undefined until the user selects one. */
  const [selected, setSelected] = useState<string | null>()

  const folders = useMemo(() => tree?.folders ?? [], [tree])
  const current =
    (kind === 'doc'
      ? tree?.docs.find((doc) => doc.id === id)?.folderId
      : folders.find((folder) => folder.id === id)?.parentId) || null
  const options = useMemo(
    () => [
      { id: null, title: t(($) => $.move.root), depth: 0 },
      ...flattenFolders(folders).map(({ folder, depth }) => ({ id: folder.id, title: folder.title, depth: depth + 1 })),
    ],
    [folders, t],
  )
  const isAllowed = (destination: string | null) => kind === 'doc' || canMoveFolder(folders, id, destination)
  const chosen = selected === undefined ? current : selected

  const move = async (to: string | null) => {
    const isMoved = await run(
      () => (kind === 'doc' ? moveDoc({ id, folderId: to }) : moveFolder({ id, parentId: to })),
      t(($) => $.errors.move),
    )
    if (isMoved) onClose()
  }
  return (
    <>
      <DialogHeader>
        <DialogTitle>{t(($) => $.move.title, { title: title || t(($) => $.untitled) })}</DialogTitle>
      </DialogHeader>
      <div
        role="listbox"
        tabIndex={-1}
        aria-label={t(($) => $.move.destination)}
        onKeyDown={stepThroughOptions}
        className="-mx-2 flex max-h-80 flex-col overflow-y-auto"
      >
        {options.map((option) => (
          <button
            key={option.id ?? ''}
            type="button"
            role="option"
            aria-selected={option.id === chosen}
            disabled={!isAllowed(option.id)}
            tabIndex={option.id === chosen ? 0 : -1}
            style={{ paddingInlineStart: 8 + option.depth * 16 }}
            className={cn(
              'flex h-8 flex-none items-center gap-2 rounded-md pr-2 text-left text-body focus-inset',
              'hover:bg-surface-hover disabled:pointer-events-none disabled:opacity-50 aria-selected:bg-surface-selected',
            )}
            onClick={() => setSelected(option.id)}
          >
            {option.id === null ? (
              <BookOpen size={16} className="flex-none text-muted-foreground" />
            ) : (
              <Folder size={16} className="flex-none text-muted-foreground" />
            )}
            <span className="min-w-0 flex-1 truncate">{option.title}</span>
            {option.id === current && (
              <span className="flex-none text-caption text-muted-foreground">{t(($) => $.move.current)}</span>
            )}
            {option.id === chosen && <Check size={14} aria-hidden className="flex-none" />}
          </button>
        ))}
      </div>
      <DialogFooter>
        <Button variant="outline" onClick={onClose}>
          {t(($) => $.actions.cancel)}
        </Button>
        <Button
          loading={isRunning}
          disabled={selected === undefined || selected === current}
          onClick={() => void move(chosen)}
        >
          {t(($) => $.move.confirm)}
        </Button>
      </DialogFooter>
    </>
  )
}

/** Moves the focus between the enabled options with the arrow keys. */
function stepThroughOptions(event: KeyboardEvent<HTMLElement>) {
  if (event.key !== 'ArrowDown' && event.key !== 'ArrowUp') return
  event.preventDefault()
  const options = [...event.currentTarget.querySelectorAll<HTMLElement>('[role=option]:enabled')]
  const at = options.indexOf(document.activeElement as HTMLElement)
  options[at + (event.key === 'ArrowDown' ? 1 : -1)]?.focus()
}
