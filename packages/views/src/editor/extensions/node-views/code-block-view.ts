import type { NodeViewRenderer } from '@tiptap/core'
import { isDynamicBlockLanguage } from '../code-block/previewed-block.ts'
import { DynamicCodeBlockView, PlainCodeBlockView } from './code-block-views.tsx'
import { componentView, isOnControl, limitedView } from './component-view.ts'

const plainCode: NodeViewRenderer = () => {
  const dom = document.createElement('pre')
  const contentDOM = dom.appendChild(document.createElement('code'))
  dom.spellcheck = false
  return { dom, contentDOM }
}

const options = { stopEvent: ({ event }: { event: Event }) => isOnControl(event) }
const isDynamic = (node: { attrs: Record<string, unknown> }) => isDynamicBlockLanguage(node.attrs['language'])
const drawPlain = componentView(PlainCodeBlockView, plainCode, {
  ...options,
  contentDOMElementTag: 'code',
  update: ({ newNode, updateProps }) => {
    // A language with a preview needs another node view.
    if (isDynamic(newNode)) return false
    updateProps()
    return true
  },
})
const drawPreview = componentView(DynamicCodeBlockView, plainCode, {
  ...options,
  contentDOMElementTag: 'code',
  update: ({ oldNode, newNode, updateProps }) => {
    if (oldNode.attrs['language'] !== newNode.attrs['language']) return false
    updateProps()
    return true
  },
})

const drawStatic = limitedView(500, drawPlain, plainCode)
const drawDynamic = limitedView(50, drawPreview, plainCode)

export const CodeBlockView: NodeViewRenderer = (props) => (isDynamic(props.node) ? drawDynamic : drawStatic)(props)
