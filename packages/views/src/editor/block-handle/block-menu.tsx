import { useT } from '@quorvel/core/lib/use-t.ts'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import {
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import type { Editor } from '@tiptap/core'
import { Copy, Trash2 } from 'lucide-react'
import { stepThrough } from '../bubble-menu/step-through.ts'
import { deleteBlock, duplicateBlock, turnBlockInto } from '../extensions/block-menu/block-actions.ts'
import { BLOCK_MENU_ITEMS, TEXT_BLOCK_KINDS } from '../extensions/block-menu/block-kinds.ts'
import { canTurnInto, type BlockTarget } from '../extensions/block-menu/block-target.ts'
import { hasUploadingNode } from '../extensions/upload/has-uploading-node.ts'
import { targetKind } from './measure-block-handle.ts'

const KIND_ICONS = new Map(BLOCK_MENU_ITEMS.map(({ kind, icon }) => [kind, icon]))

interface BlockMenuProps {
  editor: Editor
  target: BlockTarget
}

/** The menu for a single block. */
export function BlockMenu({ editor, target }: BlockMenuProps) {
  const { t } = useT('editor')
  const current = targetKind(editor, target)
  return (
    <>
      {canTurnInto(target.node) && (
        <>
          <DropdownMenuGroup>
            <DropdownMenuLabel>{t(($) => $.block_handle.turn_into)}</DropdownMenuLabel>
            <div
              role="presentation"
              className="grid grid-cols-5 gap-0.5"
              onKeyDown={(event) => stepThrough(event, 'ArrowLeft', 'ArrowRight')}
            >
              {TEXT_BLOCK_KINDS.map((kind) => {
                const Icon = KIND_ICONS.get(kind)!
                const label = t(($) => $.block_menu.blocks[kind])
                return (
                  <TooltipHint key={kind} label={label}>
                    <DropdownMenuItem
                      aria-label={label}
                      aria-current={kind === current || undefined}
                      className="justify-center aria-[current]:bg-foreground/10 aria-[current]:[&>.lucide]:text-foreground"
                      onClick={() => {
                        // Converting a block to its own type would reset a task's checkbox or a code block's language.
                        if (kind !== current) turnBlockInto(editor, target, kind)
                      }}
                    >
                      <Icon size={16} />
                    </DropdownMenuItem>
                  </TooltipHint>
                )
              })}
            </div>
          </DropdownMenuGroup>
          <DropdownMenuSeparator />
        </>
      )}
      {/* The upload would only complete in the original, and its copy would stay unfinished forever. */}
      <DropdownMenuItem disabled={hasUploadingNode(target.node)} onClick={() => duplicateBlock(editor, target)}>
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
