import type { Editor } from '@tiptap/core'
import type { RefObject } from 'react'

interface BlockHandleProps {
  editor: Editor
  /** The positioned element that the handle is placed in. */
  containerRef: RefObject<HTMLElement | null>
}

// placeholder: the handle beside the block under the pointer
export function BlockHandle(_props: BlockHandleProps): null {
  return null
}
