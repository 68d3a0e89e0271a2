import type { NodeViewRenderer } from '@tiptap/core'
import type { Node } from '@tiptap/pm/model'

const wordsOf = ({ firstChild }: Node) =>
  firstChild?.textBetween(0, firstChild.content.size, ' ', ({ attrs }) => attrs['label'] ?? ' ') ?? ''

/** Renders a task with its checkbox. The checkbox is labelled by the task's text. */
export const taskItemView: NodeViewRenderer = ({ node, getPos, editor }) => {
  const dom = document.createElement('li')
  const contentDOM = document.createElement('div')
  const label = document.createElement('label')
  const checkbox = document.createElement('input')
  label.contentEditable = 'false'
  label.append(checkbox)
  dom.append(label, contentDOM)
  checkbox.type = 'checkbox'
  // Prevents the click from moving the caret or the focus.
  checkbox.addEventListener('mousedown', (event) => event.preventDefault())
  checkbox.addEventListener('change', () => {
    const position = getPos()
    if (position === undefined) return
    editor.view.dispatch(editor.state.tr.setNodeAttribute(position, 'checked', checkbox.checked))
    // The checkbox only has the focus if it was ticked by keyboard. Then the text gets it back, to continue typing.
    if (document.activeElement === checkbox) editor.view.focus()
  })
  let shown: Node | undefined
  const update = (next: Node) => {
    if (next.type !== node.type) return false
    checkbox.checked = next.attrs['checked']
    dom.dataset['checked'] = String(checkbox.checked)
    if (next.firstChild !== shown?.firstChild) checkbox.ariaLabel = wordsOf(next)
    shown = next
    return true
  }
  update(node)
  return { dom, contentDOM, update }
}
