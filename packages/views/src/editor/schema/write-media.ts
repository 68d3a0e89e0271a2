import { escapeLinkText, escapeMarkdownLabel, markdownDestination } from '@quorvel/ui/markdown/escapes.ts'
import type { Node } from '@tiptap/pm/model'

const percentEncoded = (character: string) => `%${character.charCodeAt(0).toString(16).toUpperCase().padStart(2, '0')}`

export const writeTitle = (title: string | null): string =>
  title ? ` "${title.replace(/["\\]/g, '\\$&').replace(/\n\s*\n/g, '\n')}"` : ''

/** Nothing while the picture uploads: until then its address means something to this page alone. */
export function writeImage({ attrs: { src, alt, title, uploading } }: Node): string {
  if (uploading) return ''
  // A "$" could begin a formula that reaches over the picture's end.
  const text = escapeLinkText(alt ?? '').replaceAll('$', '\\$')
  return `![${text}](${markdownDestination(src ?? '')}${writeTitle(title)})`
}

export function writeFileCard({ attrs: { href, filename, uploading } }: Node): string {
  if (uploading || !href) return ''
  return `!file[${escapeMarkdownLabel(filename || 'file')}](${href.replace(/[()\s]/g, percentEncoded)})`
}
