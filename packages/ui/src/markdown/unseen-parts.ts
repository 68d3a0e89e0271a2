import { findCodeRanges } from './code-ranges.ts'
import { RangeSet } from './ranges.ts'

const comments = String.raw`<!--[^]*?(?:-->|(?![^]))|<(script|style)\b[^]*?(?:</\1\s*>|(?![^]))`
const title = String.raw`"[^"]*"|'[^']*'|\([^)]*\)`
/** The address of a link, such as `[guide]: /url "Title"`. */
const definition = String.raw`\[(?<=^[ \t>*+\d.)-]*\[)(?<label>[^\]^\n][^\]\n]*)\]:\s*(?:<[^>\n]*>|\S+)(?:\s+(?:${title}))?[ \t]*$`
const unseen = new RegExp(`${comments}|${definition}`, 'gim')

/** Removes Markdown that renders nothing: HTML comments, and link definitions that no link uses. */
export function withoutUnseenParts(markdown: string): string {
  const code = new RangeSet(findCodeRanges(markdown))
  const used = new Set(Array.from(markdown.matchAll(/\[([^\][\n]+)\](?!:)/g), ([, label]) => label!.toLowerCase()))
  return markdown.replace(unseen, (found, _, label: string | undefined, position: number) =>
    (label && used.has(label.toLowerCase())) || code.at(position) ? found : '',
  )
}
