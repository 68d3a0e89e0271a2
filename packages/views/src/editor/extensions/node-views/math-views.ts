import type { Editor, NodeViewRenderer } from '@tiptap/core'
import { NodeSelection } from '@tiptap/pm/state'
import { caretNear } from '../../utils/caret-near.ts'
import { typesetMath } from '../../utils/typeset-math.ts'

export const InlineMathView: NodeViewRenderer = ({ node }) => {
  const dom = document.createElement('span')
  dom.dataset['type'] = 'inline-math'
  dom.contentEditable = 'false'
  void typesetMath(dom, node.attrs['expression'], false)
  return { dom, ignoreMutation: () => true }
}

/** Lets the formula at a position be written. Its source is in sight for as long as it has the focus. */
export function openFormula({ view }: Editor, position: number): void {
  const formula = view.nodeDOM(position)
  const source = formula instanceof Element ? formula.querySelector('textarea') : null
  source?.focus()
  source?.setSelectionRange(source.value.length, source.value.length)
}

/** A formula on a line of its own, typeset anew with each letter of its source. */
export const BlockMathView: NodeViewRenderer = ({ node: { type, attrs }, editor, getPos }) => {
  const dom = document.createElement('div')
  dom.dataset['type'] = 'block-math'
  dom.contentEditable = 'false'
  const typeset = dom.appendChild(document.createElement('div'))
  const source = dom.appendChild(document.createElement('textarea'))
  Object.assign(source, { ariaLabel: 'LaTeX', placeholder: 'E = mc^2', rows: 1, spellcheck: false, tabIndex: -1 })

  const show = (expression: string) => {
    if (expression === dom.dataset['expression']) return
    dom.dataset['expression'] = expression
    if (source.value !== expression) source.value = expression
    void typesetMath(typeset, expression, true)
  }
  show(attrs['expression'])

  const write = () => {
    const position = getPos()!
    const transaction = editor.state.tr.setNodeMarkup(position, null, { expression: source.value })
    editor.view.dispatch(transaction.setSelection(NodeSelection.create(transaction.doc, position)))
  }
  const leave = () => {
    const position = getPos()!
    const { tr } = editor.state
    if (source.value.trim() === '') tr.delete(position, position + 1)
    editor.view.dispatch(tr.setSelection(caretNear(tr.doc, tr.mapping.map(position + 1))).scrollIntoView())
    editor.view.focus()
  }
  typeset.addEventListener('click', () => openFormula(editor, getPos()!))
  source.addEventListener('input', write)
  source.addEventListener('keydown', (event) => {
    const ends = event.key === 'Escape' || (event.key === 'Enter' && !event.shiftKey)
    if (!ends || event.isComposing) return
    // A dialog around the text stays open.
    event.stopPropagation()
    event.preventDefault()
    leave()
  })

  return {
    dom,
    update: (next) => {
      if (next.type === type) show(next.attrs['expression'])
      return next.type === type
    },
    stopEvent: ({ target }) => target === source,
    ignoreMutation: () => true,
  }
}
