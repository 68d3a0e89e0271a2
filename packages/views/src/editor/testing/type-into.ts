import type { Editor } from '@tiptap/core'

/** Selects from the start of one text to the end of another, or puts the caret after a single one. */
export function selectText(editor: Editor, first: string, last?: string): void {
  const placeOf = (text: string) => {
    let place: number | undefined
    editor.state.doc.descendants((node, position) => {
      const at = node.text?.indexOf(text) ?? -1
      if (at >= 0) place ??= position + at
    })
    if (place === undefined) throw new Error(`There is no "${text}" in the text.`)
    return place
  }
  const from = placeOf(first)
  editor.commands.setTextSelection(last ? { from, to: placeOf(last) + last.length } : from + first.length)
}

/** Presses a key such as "Enter" or "Shift-Tab". Returns whether the editor has handled it. */
export function pressKey(editor: Editor, name: string): boolean {
  const key = name.split('-').at(-1)!
  const event = new KeyboardEvent('keydown', { key, shiftKey: name.startsWith('Shift-') })
  return editor.view.someProp('handleKeyDown', (handle) => handle(editor.view, event)) ?? false
}

/** Types letter by letter, so that input rules apply. */
export function typeText(editor: Editor, text: string): void {
  for (const letter of text) {
    const { from, to } = editor.state.selection
    const insert = () => editor.state.tr.insertText(letter, from, to)
    const isTaken = editor.view.someProp('handleTextInput', (handle) => handle(editor.view, from, to, letter, insert))
    if (!isTaken) editor.view.dispatch(insert())
  }
}
