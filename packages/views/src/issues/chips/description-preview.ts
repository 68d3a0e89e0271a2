import { stripChannelMediaMarkers } from '@quorvel/ui/markdown/channel-media-markers.ts'

const PREVIEW_MAX_LENGTH = 300

/** May hold parentheses, one level deep. */
const linkTarget = /\((?:[^()]|\([^()]*\))*\)/y

/**
 * Replaces `opening`, a text, `](` and a target. It walks from bracket to bracket, since a pattern would try each of a thousand brackets
 * that nobody closed to the end of the text.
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

/** A description or a comment as one line of plain text. A card that comes back into sight finds its line again. */
export function descriptionPreview(markdown: string): string {
  const known = remembered.get(markdown)
  if (known !== undefined) return known
  if (remembered.size >= REMEMBERED) remembered.clear()
  const preview = cut(flatten(markdown))
  remembered.set(markdown, preview)
  return preview
}
