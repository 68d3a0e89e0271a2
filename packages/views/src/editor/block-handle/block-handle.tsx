import { cn } from '@quorvel/core/lib/cn.ts'
import { TooltipHint } from '@quorvel/ui/components/common/tooltip-hint.tsx'
import { Button } from '@quorvel/ui/components/ui/button.tsx'
import { DropdownMenu, DropdownMenuContent } from '@quorvel/ui/components/ui/dropdown-menu.tsx'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Editor } from '@tiptap/core'
import { GripVertical, Plus } from 'lucide-react'
import { useRef, useState, type RefObject } from 'react'
import { openInsertMenuBelow } from '../extensions/block-menu/block-actions.ts'
import { BlockMenu } from './block-menu.tsx'
import { dragBlock, endBlockDrag } from './drag-block.ts'
import { useHoveredBlock } from './use-hovered-block.ts'

interface BlockHandleProps {
  editor: Editor
  /** The positioned element that the handle is placed in. */
  containerRef: RefObject<HTMLElement | null>
}

const button = 'w-5.5 px-0 text-faint-foreground'

/** Left of the block under the pointer: adds one below, or moves, turns, copies and deletes it. */
export function BlockHandle({ editor, containerRef }: BlockHandleProps) {
  const { t } = useT('editor')
  const { position, pin } = useHoveredBlock(editor, containerRef)
  const [isOpen, setIsOpen] = useState(false)
  const grip = useRef<HTMLButtonElement>(null)
  if (!position) return null

  const { target, top, left, width, height, buttonTop } = position
  const showMenu = (open: boolean) => {
    setIsOpen(open)
    pin(open)
  }
  return (
    <div
      data-block-handle=""
      contentEditable={false}
      style={{ top, left, width, height }}
      className={cn(
        'absolute z-10 animate-in cursor-default duration-[120ms] fade-in select-none motion-reduce:animate-none',
        'transition-[top,left] duration-(--duration-fast) ease-out motion-reduce:transition-none',
      )}
    >
      <div style={{ top: buttonTop }} className="absolute left-0 flex">
        <TooltipHint label={t(($) => $.block_handle.add)}>
          <Button
            variant="ghost"
            size="xs"
            aria-label={t(($) => $.block_handle.add)}
            className={button}
            onMouseDown={(event) => event.preventDefault()}
            onClick={() => openInsertMenuBelow(editor, target)}
          >
            <Plus size={16} />
          </Button>
        </TooltipHint>
        <TooltipHint label={t(($) => $.block_handle.options)}>
          <Button
            ref={grip}
            variant="ghost"
            size="xs"
            aria-label={t(($) => $.block_handle.options)}
            aria-haspopup="menu"
            aria-expanded={isOpen}
            className={cn(button, 'cursor-grab active:cursor-grabbing')}
            draggable
            onClick={() => showMenu(true)}
            onDragStart={({ dataTransfer }) => {
              pin(true)
              dragBlock(editor, target, dataTransfer)
            }}
            onDragEnd={() => {
              endBlockDrag(editor)
              pin(false)
            }}
          >
            <GripVertical size={16} />
          </Button>
        </TooltipHint>
      </div>
      <DropdownMenu open={isOpen} onOpenChange={showMenu}>
        <DropdownMenuContent anchor={grip} finalFocus={() => editor.view.dom}>
          <BlockMenu editor={editor} target={target} />
        </DropdownMenuContent>
      </DropdownMenu>
    </div>
  )
}
