import type { DocTreeItem } from '@quorvel/core/docs/doc-tree.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { DropdownMenuItem, DropdownMenuSeparator } from '@quorvel/ui/components/dropdown-menu.tsx'
import { noDrag } from '@quorvel/ui/drag/marks.ts'
import { FilePlus, FolderInput, FolderPlus, Pencil, Trash2 } from 'lucide-react'
import type { ReactNode } from 'react'
import { CollectionRowMenu } from '../../../layout/collection-list/collection-row-menu.tsx'
import { CollectionRowContext } from '../../../layout/collection-list/row-context.ts'
import { useRowButtonMenu } from '../tree/row-context-menu.tsx'
import { useDocTreeActions } from './tree-actions.ts'

/** The menu of a row, opened by its button or by a right-click. */
export function useDocRowMenu() {
  const { rowProps, context } = useRowButtonMenu()
  return {
    rowProps,
    /**
     * Renders the row's buttons. They have no width until the row is hovered or focused, so that the title can use the
     * space. The negative margin keeps the buttons from making the row higher than those of other panels.
     */
    render: (content: ReactNode) => (
      <span
        {...noDrag}
        className="relative z-1 -my-0.5 flex w-0 flex-none items-center justify-end gap-0.5 overflow-hidden group-hover/row:w-auto group-has-focus-visible/row:w-auto group-data-menu-open/row:w-auto has-data-popup-open:w-auto pointer-coarse:w-auto"
      >
        <CollectionRowContext value={context}>{content}</CollectionRowContext>
      </span>
    ),
  }
}

export function DocRowMenu({ target }: { target: DocTreeItem }) {
  const { t } = useT('docs')
  return (
    <CollectionRowMenu label={t(($) => $.tree.more, { title: target.item.title || t(($) => $.untitled) })}>
      <RowMenuItems target={target} />
    </CollectionRowMenu>
  )
}

function RowMenuItems({ target }: { target: DocTreeItem }) {
  const { t } = useT('docs')
  const actions = useDocTreeActions()
  return (
    <>
      {target.kind === 'folder' && (
        <>
          <DropdownMenuItem onClick={() => actions.createDoc(target.item.id)}>
            <FilePlus />
            {t(($) => $.actions.new_doc)}
          </DropdownMenuItem>
          <DropdownMenuItem onClick={() => actions.createFolder(target.item.id)}>
            <FolderPlus />
            {t(($) => $.actions.new_folder)}
          </DropdownMenuItem>
          <DropdownMenuSeparator />
        </>
      )}
      <DropdownMenuItem onClick={() => actions.rename(target)}>
        <Pencil />
        {t(($) => $.actions.rename)}
      </DropdownMenuItem>
      <DropdownMenuItem onClick={() => actions.move(target)}>
        <FolderInput />
        {t(($) => $.actions.move)}
      </DropdownMenuItem>
      {actions.canDelete(target.item) && (
        <>
          <DropdownMenuSeparator />
          <DropdownMenuItem variant="destructive" onClick={() => actions.remove(target)}>
            <Trash2 />
            {t(($) => $.actions.delete)}
          </DropdownMenuItem>
        </>
      )}
    </>
  )
}
