import type { NodeViewRenderer } from '@tiptap/core'
import { BlockMathSchema, InlineMathSchema } from '../../schema/math.ts'
import { typesetMath } from './typeset-math.ts'

const mathView =
  (tag: 'div' | 'span', type: 'block-math' | 'inline-math'): NodeViewRenderer =>
  ({ node }) => {
    const dom = document.createElement(tag)
    dom.dataset['type'] = type
    dom.contentEditable = 'false'
    const show = (expression: string) => void typesetMath(dom, expression, tag === 'div')
    show(node.attrs['expression'])
    return {
      dom,
      update: (next) => {
        if (next.type !== node.type) return false
        if (next.attrs['expression'] !== dom.dataset['expression']) show(next.attrs['expression'])
        return true
      },
      ignoreMutation: () => true,
    }
  }

export const BlockMathExtension = BlockMathSchema.extend({ addNodeView: () => mathView('div', 'block-math') })
export const InlineMathExtension = InlineMathSchema.extend({ addNodeView: () => mathView('span', 'inline-math') })
