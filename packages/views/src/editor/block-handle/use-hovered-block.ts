import type { Editor } from '@tiptap/core'
import { isChangeOrigin } from '@tiptap/extension-collaboration'
import type { Transaction } from '@tiptap/pm/state'
import { useCallback, useEffect, useRef, useState, type RefObject } from 'react'
import { carryThrough } from '../extensions/arming/carry-through.ts'
import type { BlockTarget } from '../extensions/block-menu/block-target.ts'
import { handleOfBlock, measureBlockHandle, type BlockHandlePosition } from './measure-block-handle.ts'

const HIDE_DELAY_MS = 200
const REST_DELAY_MS = 100

/**
 * Returns the hovered block, from the first pointer move until the user types or the pointer leaves. A pinned
 * block stays until it is released or deleted.
 */
export function useHoveredBlock(editor: Editor, containerRef: RefObject<HTMLElement | null>) {
  const [position, setPosition] = useState<BlockHandlePosition>()
  const shown = useRef<BlockHandlePosition>(undefined)
  const isPinned = useRef(false)
  const show = useCallback((next: BlockHandlePosition | undefined) => {
    if (!isSame(shown.current, next)) setPosition((shown.current = next))
    isPinned.current &&= next !== undefined
  }, [])
  const release = useCallback(() => show(undefined), [show])

  useEffect(() => {
    const container = containerRef.current
    if (!container) return undefined
    const text = editor.view.dom
    let frame = 0
    let isNarrow = false
    let timer: ReturnType<typeof setTimeout> | undefined
    const forget = () => {
      clearTimeout(timer)
      cancelAnimationFrame(frame)
    }
    const hide = () => {
      forget()
      if (!isPinned.current) show(undefined)
    }
    const move = ({ buttons, target, clientX, clientY }: MouseEvent) => {
      forget()
      if (isPinned.current || buttons !== 0) return
      if (target instanceof Element && target.closest('[data-block-handle]')) return
      const measure = () => {
        const next = measureBlockHandle(editor, container, clientX, clientY)
        isNarrow = next?.isNarrow ?? false
        show(next)
      }
      // The lower one of two stacked buttons is beside the next block, which the pointer crosses on its way there.
      if (isNarrow) timer = setTimeout(measure, REST_DELAY_MS)
      else frame = requestAnimationFrame(measure)
    }
    const leave = () => {
      forget()
      timer = setTimeout(hide, HIDE_DELAY_MS)
    }
    const follow = ({ transaction }: { transaction: Transaction }) => {
      if (!transaction.docChanged) return
      // The user's own change hides the handle. While somebody else types, it must stay usable.
      if (!isChangeOrigin(transaction)) hide()
      const target = shown.current && carry(shown.current.target, transaction)
      show(target && handleOfBlock(editor.view, container, target))
    }
    container.addEventListener('mousemove', move)
    container.addEventListener('mouseleave', leave)
    text.addEventListener('keydown', hide)
    editor.on('transaction', follow)
    return () => {
      forget()
      container.removeEventListener('mousemove', move)
      container.removeEventListener('mouseleave', leave)
      text.removeEventListener('keydown', hide)
      editor.off('transaction', follow)
    }
  }, [editor, containerRef, show])

  const pinned = useCallback(() => (isPinned.current ? shown.current?.target : undefined), [])
  return { position, pin: () => void (isPinned.current = true), pinned, release }
}

/**
 * Updates the block's position after a change. Other users can edit while the menu is open, and it must not delete
 * another block.
 */
function carry({ pos, node }: BlockTarget, transaction: Transaction): BlockTarget | undefined {
  const change = carryThrough(transaction)
  const [from, to] = [change.map(pos), change.map(pos + node.nodeSize, -1)]
  const found = transaction.doc.nodeAt(from)
  return found?.type === node.type && found.nodeSize === to - from ? { pos: from, node: found } : undefined
}

const isSame = (held: BlockHandlePosition | undefined, next: BlockHandlePosition | undefined) =>
  held?.target.node === next?.target.node &&
  held?.target.pos === next?.target.pos &&
  held?.top === next?.top &&
  held?.left === next?.left &&
  held?.height === next?.height
