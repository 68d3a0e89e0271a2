import { escapeLinkText, escapeMarkdownLabel, markdownDestination } from '@quorvel/ui/markdown/escapes.ts'
import { percentEncode } from '@quorvel/ui/markdown/safe-address.ts'
import type { Node } from '@tiptap/pm/model'

/** Replaces line breaks with spaces, because a terminal would run each line of a pasted text as a command. */
const onOneLine = (text: string) => text.replace(/\s*[\r\n]\s*/g, ' ')

export const writeTitle = (title: string | null): string =>
  title ? ` "${onOneLine(title).replace(/["\\]/g, '\\$&')}"` : ''

/** Returns an empty string while the image is uploading, because its object URL is only valid in this page. */
export function writeImage({ attrs: { src, alt, title, uploading } }: Node): string {
  if (uploading) return ''
  // An unescaped "$" could start a formula that extends beyond the image.
  const text = escapeLinkText(onOneLine(alt ?? '')).replaceAll('$', '\\$')
  return `![${text}](${markdownDestination(src ?? '')}${writeTitle(title)})`
}

export function writeFileCard({ attrs: { href, filename, uploading } }: Node): string {
  if (uploading || !href) return ''
  return `!file[${escapeMarkdownLabel(onOneLine(filename) || 'file')}](${href.replace(/[()\s]/g, percentEncode)})`
}
