import type { EditorView } from '@tiptap/pm/view'

/** Changes only the part of a text node that differs. `caret` is where an input method is composing in it. */
function changeText(node: Text, text: string, caret: number): void {
  const { data } = node
  const shorter = Math.min(data.length, text.length)
  let start = 0
  while (start < shorter && data[start] === text[start]) start += 1
  let end = 0
  while (end < shorter - start && data.at(-1 - end) === text.at(-1 - end)) end += 1
  // A letter inserted right before the composition would become part of it, and be replaced with it. So the letter before
  // is inserted again as well, and the old one deleted.
  if (start > 0 && start < caret) start -= 1
  node.insertData(start, text.slice(start, text.length - end))
  node.deleteData(text.length - end, data.length - end - start)
}

/**
 * The editor replaces the whole text of a DOM node when a part of it has changed. That would end a composition there, and
 * its unfinished letters would stay in the text beside the chosen word. Call this before a colleague's change is applied,
 * and the returned function afterwards.
 */
export function keepComposition(view: EditorView): () => void {
  const { anchorNode: node, anchorOffset: caret = 0 } = view.dom.ownerDocument.getSelection() ?? {}
  if (!view.composing || !(node instanceof Text)) return () => {}
  Object.defineProperty(node, 'nodeValue', {
    configurable: true,
    get: () => node.data,
    set: (text: string) => {
      changeText(node, text, caret)
    },
  })
  return () => void Reflect.deleteProperty(node, 'nodeValue')
}
