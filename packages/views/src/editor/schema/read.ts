import type { JSONContent } from '@tiptap/core'

// placeholder: Markdown to the editor's JSON
export function readMarkdown(markdown: string): JSONContent {
  const text = markdown.trim()
  return { type: 'doc', content: [{ type: 'paragraph', ...(text && { content: [{ type: 'text', text }] }) }] }
}
