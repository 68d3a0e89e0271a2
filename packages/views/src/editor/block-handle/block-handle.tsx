import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DropdownMenu, DropdownMenuContent } from '@quorvel/ui/components/dropdown-menu.tsx'
import type { Editor } from '@tiptap/core'
import { GripVertical, Plus } from 'lucide-react'
import { useEffect, useRef, useState, type RefObject } from 'react'
import { openInsertMenuBelow } from '../extensions/block-menu/block-actions.ts'
import { BlockMenu } from './block-menu.tsx'
import { dragBlock, endBlockDrag, passDragToText } from './drag-block.ts'
import { HANDLE_OFFSET, type BlockHandlePosition } from './measure-block-handle.ts'
import { useHoveredBlock } from './use-hovered-block.ts'

interface BlockHandleProps {
  editor: Editor
  /** The positioned element that contains the handle. */
  containerRef: RefObject<HTMLElement | null>
}

/**
 * The buttons to the left of the hovered block. They insert a block below, or open a menu to move, convert, copy
 * and delete this one.
 */
export function BlockHandle({ editor, containerRef }: BlockHandleProps) {
  const { position, pin, pinned, release } = useHoveredBlock(editor, containerRef)
  useEffect(() => {
    const listeners = new AbortController()
    // Uses the capture phase, so that `passDragToText` can change the event before the editor handles it.
    const options = { capture: true, signal: listeners.signal }
    for (const type of ['dragenter', 'dragover', 'dragleave', 'drop'] as const)
      containerRef.current?.addEventListener(type, (event) => passDragToText(editor, event, pinned()), options)
    return () => listeners.abort()
  }, [editor, containerRef, pinned])
  return (
    // Prevents the container's handler, which would move the caret to the end of the text.
    <div role="presentation" className="cursor-default select-none" onMouseDown={(event) => event.stopPropagation()}>
      {/* Covers the margin, so that the handle appears as soon as the pointer enters it. A press there keeps the caret. Extends
          beyond the text, so that a block can be dropped a little above the first line or below the last one. */}
      <div
        role="presentation"
        style={{ width: HANDLE_OFFSET }}
        className="absolute -inset-y-6 right-full"
        onMouseDown={(event) => event.preventDefault()}
      />
      {position && <Handle {...{ editor, position, pin, release }} />}
    </div>
  )
}

interface HandleProps extends Pick<ReturnType<typeof useHoveredBlock>, 'pin' | 'release'> {
  editor: Editor
  position: BlockHandlePosition
}

const button = 'w-5.5 px-0 text-faint-foreground'

function Handle({ editor, position, pin, release }: HandleProps) {
  const { target, top, left, width, height, buttonTop, isNarrow } = position
  const { t } = useT('editor')
  const [isOpen, setIsOpen] = useState(false)
  const grip = useRef<HTMLButtonElement>(null)
  const close = () => {
    release()
    editor.view.focus()
  }
  return (
    <>
      <div
        data-block-handle=""
        style={{ top, left, width, height }}
        className={cn(
          // Covers the bullet of a list item. Only the buttons take clicks, so that a click on the bullet sets the caret.
          'pointer-events-none absolute z-10 animate-in fade-in [animation-duration:120ms] motion-reduce:animate-none',
          'transition-[top,left] duration-(--duration-fast) ease-out motion-reduce:transition-none',
        )}
      >
        <div
          style={{ top: buttonTop }}
          className={cn('pointer-events-auto absolute flex', isNarrow ? 'left-[21px] flex-col-reverse' : 'left-0')}
        >
          <TooltipHint label={t(($) => $.block_handle.add)}>
            <Button
              variant="ghost"
              size="xs"
              aria-label={t(($) => $.block_handle.add)}
              className={button}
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
              onClick={() => {
                pin()
                setIsOpen(true)
              }}
              onDragStart={({ dataTransfer }) => {
                pin()
                dragBlock(editor, target, dataTransfer)
              }}
              onDragEnd={() => {
                endBlockDrag(editor)
                release()
              }}
            >
              <GripVertical size={16} />
            </Button>
          </TooltipHint>
        </div>
      </div>
      {/* Outlines the block, including everything nested in it, because the menu's actions affect all of that. */}
      {isOpen && (
        <div
          style={{ top, left: left + HANDLE_OFFSET, height }}
          className="pointer-events-none absolute right-0 -mx-1 rounded-sm bg-foreground/6"
        />
      )}
      <DropdownMenu open={isOpen} onOpenChange={close}>
        <DropdownMenuContent anchor={grip} side="left" finalFocus={false}>
          <BlockMenu editor={editor} target={target} />
        </DropdownMenuContent>
      </DropdownMenu>
    </>
  )
}
