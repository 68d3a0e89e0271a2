import { LinkifyIt } from 'linkify-it'
import MarkdownIt from 'markdown-it'

export interface DetectedLink {
  kind: 'url' | 'email' | 'file'
  text: string
  target: string
  start: number
  end: number
}

const linkify = new LinkifyIt()
/** Resolves backslash escapes and entities such as `&amp;`. */
const unescapeMarkdown: (markdown: string) => string = new MarkdownIt().utils.unescapeAll

// The library only finds URLs after a space or punctuation, which Chinese and Japanese text doesn't have. This pattern
// therefore finds where a URL can start, and the library determines its end.
const beginning =
  /(?<![a-z0-9_])(?:(https?:)(?=\/\/)|(www\.)(?=[^\s.]))|(?<![\w.+@/-]|mailto:)([\w.+-]{1,64})@(?=[\p{L}\p{N}])|(?<![\p{L}\p{N}_/.~-])((?:~|\.\.?)\/(?:[\p{L}\p{N}_@.+-]{1,255}\/)*[\p{L}\p{N}_@.+-]{1,255}\.[a-z0-9]{1,10})(?![\p{L}\p{N}_/-])/giu

// Characters at which a URL ends although the library would continue: they belong to the surrounding Markdown or the
// next table cell.
const neverInAddress = /[\\`|]|\*\*|~~|[*~]+$/

const quickTest = /:\/\/|www\.|@|~\/|\.\//i

export const mayHoldLinks = (text: string): boolean => quickTest.test(text)

/**
 * Whether a detected URL is converted to a link automatically. "plan.md" is treated as a file, although .md is a
 * top-level domain.
 */
export function shouldAutoLink(value: string): boolean {
  return /^(?:https?:\/\/|www\.)/i.test(value) || /^[^\s@/:]+@[^\s@/:]+\.[^\s@/:]+$/.test(value)
}

/** Finds URLs, email addresses and file paths in plain text, in order. */
export function detectLinks(text: string): DetectedLink[] {
  if (!mayHoldLinks(text)) return []
  const found: DetectedLink[] = []
  beginning.lastIndex = 0
  for (let match = beginning.exec(text); match; match = beginning.exec(text)) {
    const start = match.index
    const [, scheme, www, mailbox, path] = match
    const length = path
      ? path.length
      : scheme
        ? scheme.length + linkify.testSchemaAt(text, scheme, start + scheme.length)
        : linkify.testSchemaAt(text, www ? '//' : 'mailto:', start)
    const whole = text.slice(start, start + length)
    const cut = whole.search(neverInAddress)
    let address = cut < 0 ? whole : whole.slice(0, cut)
    if (address.endsWith('==') && text.slice(0, start).endsWith('==')) address = address.slice(0, -2)
    if (!path && !shouldAutoLink(address)) continue
    found.push({
      kind: path ? 'file' : mailbox ? 'email' : 'url',
      text: address,
      target: (www ? 'https://' : mailbox ? 'mailto:' : '') + address,
      start,
      end: start + address.length,
    })
    beginning.lastIndex = start + address.length
  }
  return found
}

const escapedCharacter = /\\[!-/:-@[-`{-~]|&(?:#x?[\da-f]{1,7}|[a-z][a-z\d]{1,31});/gi

/** Finds links in Markdown, where URLs can contain backslash escapes and entities such as `&amp;`. */
export function detectMarkdownLinks(markdown: string): DetectedLink[] {
  if (!mayHoldLinks(markdown) || markdown.search(escapedCharacter) < 0) return detectLinks(markdown)
  const shortened: { at: number; by: number }[] = []
  let total = 0
  const text = markdown.replace(escapedCharacter, (spelling, at: number) => {
    const character = unescapeMarkdown(spelling)
    if (character.length < spelling.length) shortened.push({ at: at - total, by: spelling.length - character.length })
    total += spelling.length - character.length
    return character
  })
  let [passed, moved] = [0, 0]
  const placeOf = (position: number) => {
    for (; shortened[passed] && shortened[passed]!.at < position; passed++) moved += shortened[passed]!.by
    return position + moved
  }
  return detectLinks(text).map((link) => ({ ...link, start: placeOf(link.start), end: placeOf(link.end) }))
}
