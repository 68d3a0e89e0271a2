import type { Node } from '@tiptap/pm/model'

// placeholder: the editor's document to Markdown
export function writeMarkdown(document: Node): string {
  return document.textBetween(0, document.content.size, '\n\n').trim()
}
