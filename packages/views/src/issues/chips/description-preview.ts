import { stripChannelMediaMarkers } from '@quorvel/ui/markdown/channel-media-markers.ts'

const PREVIEW_MAX_LENGTH = 300

/** The target of a Markdown link. It can contain one level of nested parentheses. */
const linkTarget = /\((?:[^()]|\([^()]*\))*\)/y

/**
 * Replaces Markdown links that start with `opening`, such as "![". Searches for the brackets one by one, because a regular expression would
 * take quadratic time for a text with many unclosed brackets.
 */
function replaceLinks(text: string, opening: string, replacementOf: (name: string) => string | null): string {
  let shown = ''
  let [copied, from, open] = [0, 0, text.indexOf(opening)]
  while (open >= 0) {
    const close = text.indexOf(']', open + opening.length)
    if (close < 0) break
    from = close + 1
    linkTarget.lastIndex = from
    const replacement = linkTarget.test(text) ? replacementOf(text.slice(open + opening.length, close)) : null
    if (replacement !== null) {
      shown += text.slice(copied, open) + replacement
      copied = from = linkTarget.lastIndex
    }
    open = text.indexOf(opening, from)
  }
  return shown + text.slice(copied)
}

const nothing = () => ''

function flatten(markdown: string): string {
  let text = stripChannelMediaMarkers(markdown).replaceAll(/\\([!-/:-@[-`{-~])/g, '$1')
  text = replaceLinks(text, '!file[', nothing)
  text = replaceLinks(text, '![', nothing)
  text = replaceLinks(text, '[', (name) => name || null)
  return text
    .replaceAll(/[*_`~]+/g, '')
    .replaceAll(/^[\s>#]+/gm, '')
    .replaceAll(/\s+/g, ' ')
    .trim()
}

const isHighSurrogate = (unit: number) => unit >= 0xd8_00 && unit <= 0xdb_ff

function cut(text: string): string {
  if (text.length <= PREVIEW_MAX_LENGTH) return text
  const end = PREVIEW_MAX_LENGTH - 1
  return `${text.slice(0, isHighSurrogate(text.charCodeAt(end - 1)) ? end - 1 : end).trimEnd()}…`
}

const REMEMBERED = 500
const remembered = new Map<string, string>()

/**
 * Converts a description or comment to a single line of plain text. Results are cached, because cards are rendered again whenever they
 * scroll into view.
 */
export function descriptionPreview(markdown: string): string {
  const known = remembered.get(markdown)
  if (known !== undefined) return known
  if (remembered.size >= REMEMBERED) remembered.clear()
  const preview = cut(flatten(markdown))
  remembered.set(markdown, preview)
  return preview
}
