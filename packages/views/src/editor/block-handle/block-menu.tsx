import { useT } from '@quorvel/core/lib/use-t.ts'
import {
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
} from '@quorvel/ui/components/ui/dropdown-menu.tsx'
import type { Editor } from '@tiptap/core'
import { Copy, Trash2 } from 'lucide-react'
import { deleteBlock, duplicateBlock, turnBlockInto } from '../extensions/block-menu/block-actions.ts'
import { BLOCK_MENU_ITEMS, TEXT_BLOCK_KINDS } from '../extensions/block-menu/block-kinds.ts'
import { canTurnInto, type BlockTarget } from '../extensions/block-menu/block-target.ts'
import { targetKind } from './measure-block-handle.ts'

const KIND_ICONS = new Map(BLOCK_MENU_ITEMS.map(({ kind, icon }) => [kind, icon]))

interface BlockMenuProps {
  editor: Editor
  target: BlockTarget
}

/** What can be done with one block. */
export function BlockMenu({ editor, target }: BlockMenuProps) {
  const { t } = useT('editor')
  const current = targetKind(editor, target)
  return (
    <>
      {canTurnInto(target.node) && (
        <>
          <DropdownMenuGroup>
            <DropdownMenuLabel>{t(($) => $.block_handle.turn_into)}</DropdownMenuLabel>
            <div className="grid grid-cols-5 gap-0.5">
              {TEXT_BLOCK_KINDS.map((kind) => {
                const Icon = KIND_ICONS.get(kind)!
                const label = t(($) => $.block_menu.blocks[kind])
                return (
                  <DropdownMenuItem
                    key={kind}
                    aria-label={label}
                    aria-current={kind === current || undefined}
                    title={label}
                    className="justify-center aria-[current]:bg-muted aria-[current]:[&>.lucide]:text-foreground"
                    onClick={() => turnBlockInto(editor, target, kind)}
                  >
                    <Icon size={16} />
                  </DropdownMenuItem>
                )
              })}
            </div>
          </DropdownMenuGroup>
          <DropdownMenuSeparator />
        </>
      )}
      <DropdownMenuItem onClick={() => duplicateBlock(editor, target)}>
        <Copy size={16} />
        {t(($) => $.block_handle.duplicate)}
      </DropdownMenuItem>
      <DropdownMenuItem variant="destructive" onClick={() => deleteBlock(editor, target)}>
        <Trash2 size={16} />
        {t(($) => $.block_handle.delete)}
      </DropdownMenuItem>
    </>
  )
}
