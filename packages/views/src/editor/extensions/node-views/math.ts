import { InputRule } from '@tiptap/core'
import { NodeSelection, Selection } from '@tiptap/pm/state'
import { BlockMathSchema, InlineMathSchema } from '../../schema/math.ts'
import { BlockMathView, InlineMathView, openFormula } from './math-views.ts'

export const InlineMathExtension = InlineMathSchema.extend({ addNodeView: () => InlineMathView })

export const BlockMathExtension = BlockMathSchema.extend({
  addNodeView: () => BlockMathView,

  addKeyboardShortcuts() {
    return {
      Enter: ({ editor }) => {
        const { selection } = editor.state
        if (!(selection instanceof NodeSelection) || selection.node.type !== this.type) return false
        openFormula(editor, selection.from)
        return true
      },
    }
  },

  /** A line that is typed as a formula is stored becomes one: `$$x$$`, or `$$` with the formula still to come. */
  addInputRules() {
    const { editor, type } = this
    return [
      new InputRule({
        find: /^\$\$(?:\s|([^$\n]+)\$\$)$/,
        handler: ({ state: { doc, tr }, range, match: [, expression = ''] }) => {
          const $end = doc.resolve(range.to)
          const [holder, index] = [$end.node(-1), $end.index(-1)]
          const isWholeLine = range.from === $end.start() && range.to === $end.end()
          if (!isWholeLine || !holder.canReplaceWith(index, index + 1, type)) return null
          const position = $end.before()
          const formula = type.create({ expression: expression.trim() })
          // The line stays, behind the formula, for writing on.
          tr.delete(range.from, range.to).insert(position, formula)
          tr.setSelection(Selection.near(tr.doc.resolve(position + formula.nodeSize)))
          if (!expression) queueMicrotask(() => openFormula(editor, position))
          return undefined
        },
      }),
    ]
  },
})
