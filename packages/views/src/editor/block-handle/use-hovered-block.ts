import type { Editor } from '@tiptap/core'
import type { Transaction } from '@tiptap/pm/state'
import { useCallback, useEffect, useRef, useState, type RefObject } from 'react'
import { carryThrough } from '../extensions/arming/carry-through.ts'
import { measureBlockHandle, type BlockHandlePosition } from './measure-block-handle.ts'

const HIDE_DELAY_MS = 200

/** The block under the pointer, from its first move until somebody writes or the pointer leaves. While it is pinned it stays. */
export function useHoveredBlock(editor: Editor, containerRef: RefObject<HTMLElement | null>) {
  const [position, setPosition] = useState<BlockHandlePosition>()
  const isPinned = useRef(false)

  useEffect(() => {
    const container = containerRef.current
    if (!container) return undefined
    const text = editor.view.dom
    let frame = 0
    let hiding: ReturnType<typeof setTimeout> | undefined
    const forget = () => {
      clearTimeout(hiding)
      cancelAnimationFrame(frame)
    }
    const hide = () => {
      forget()
      if (!isPinned.current) setPosition(undefined)
    }
    const move = ({ buttons, target, clientX, clientY }: MouseEvent) => {
      clearTimeout(hiding)
      if (isPinned.current || buttons !== 0) return
      if (target instanceof Element && target.closest('[data-block-handle]')) return
      cancelAnimationFrame(frame)
      frame = requestAnimationFrame(() => {
        const next = measureBlockHandle(editor, container, clientX, clientY)
        setPosition((held) => (isSame(held, next) ? held : next))
      })
    }
    const leave = () => {
      forget()
      hiding = setTimeout(hide, HIDE_DELAY_MS)
    }
    const follow = ({ transaction }: { transaction: Transaction }) => {
      if (!transaction.docChanged) return
      if (isPinned.current) setPosition((held) => held && carry(held, transaction))
      else hide()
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
  }, [editor, containerRef])

  const pin = useCallback((pinned: boolean) => {
    isPinned.current = pinned
    if (!pinned) setPosition(undefined)
  }, [])
  return { position, pin }
}

/** Others may write while the menu is open: it must not delete what stands in the block's old place. */
function carry(held: BlockHandlePosition, transaction: Transaction): BlockHandlePosition | undefined {
  const pos = carryThrough(transaction).map(held.target.pos)
  const node = transaction.doc.nodeAt(pos)
  return node?.type === held.target.node.type ? { ...held, target: { pos, node } } : undefined
}

const isSame = (held: BlockHandlePosition | undefined, next: BlockHandlePosition | undefined) =>
  held?.target.node === next?.target.node &&
  held?.target.pos === next?.target.pos &&
  held?.top === next?.top &&
  held?.left === next?.left &&
  held?.height === next?.height
