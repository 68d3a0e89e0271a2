import type { NodeViewRenderer } from '@tiptap/core'
import { isDynamicBlockLanguage } from '../code-block/previewed-block.ts'

/** Code as it is written. Its colours come from the editor. */
// placeholder: the language of a block of code, and a button that copies it
export const PlainCodeBlockView: NodeViewRenderer = () => {
  const dom = document.createElement('pre')
  const contentDOM = dom.appendChild(document.createElement('code'))
  dom.spellcheck = false
  return { dom, contentDOM }
}

/**
 * A page or a diagram as what its code makes. The editor's keys go by `data-dynamic-block-view` ("preview" or "source") within
 * it, and ask for the source by `OPEN_BLOCK_SOURCE_META`.
 */
// placeholder: previews of pages and diagrams while they are written
export const DynamicCodeBlockView: NodeViewRenderer = PlainCodeBlockView

export const CodeBlockView: NodeViewRenderer = (props) =>
  (isDynamicBlockLanguage(props.node.attrs['language']) ? DynamicCodeBlockView : PlainCodeBlockView)(props)
