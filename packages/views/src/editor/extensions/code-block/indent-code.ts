import type { Editor } from '@tiptap/core'

const INDENT = '  '

/**
 * Inserts an indent at the caret or before each selected line of code, or removes one. Returns false outside of code
 * blocks. Tiptap's own shortcuts would indent the selected text instead of its lines, and lose the selection.
 */
export function indentCode({ state, view }: Editor, direction: 'in' | 'out'): boolean {
  const { selection, tr } = state
  const { $from, $to, empty } = selection
  if (!$from.parent.type.spec.code || !$from.sameParent($to)) return false
  if (empty && direction === 'in') {
    view.dispatch(tr.insertText(INDENT).scrollIntoView())
    return true
  }
  const code = $from.parent.textContent
  let line = code.slice(0, $from.parentOffset).lastIndexOf('\n') + 1
  do {
    const start = tr.mapping.map($from.start() + line)
    if (direction === 'in') tr.insert(start, state.schema.text(INDENT))
    else tr.delete(start, start + /^(?:\t| {0,2})/.exec(code.slice(line))![0].length)
    line = code.indexOf('\n', line) + 1
  } while (line > 0 && line < $to.parentOffset)
  view.dispatch(tr.scrollIntoView())
  return true
}
