import { findCodeRanges } from './code-ranges.ts'
import { unescapeMarkdownLabel } from './escapes.ts'
import { IMAGE_EXTS } from './image-extensions.ts'
import { RangeSet } from './ranges.ts'

const hex = '[0-9a-fA-F]'
const attachment = `/api/attachments/${hex}{8}-${hex}{4}-${hex}{4}-${hex}{4}-${hex}{12}/download`
/** Matches the URLs that a file card can have. */
export const FILE_CARD_URL_PATTERN = new RegExp(`/uploads/[^)]*|https?://[^)]+|${attachment}`)

const allowed = new RegExp(`^(?:https?://|/uploads/|${attachment}$)`, 'i')
/** Whether a file card's URL can be opened safely. */
export const isAllowedFileCardHref = (href: string): boolean => allowed.test(href)

/** Matches a file card at its start in a text. The captured name is still escaped. */
export const fileCardSource = `!file\\[((?:\\\\.|[^\\]\\\\])*)\\]\\((${FILE_CARD_URL_PATTERN.source})\\)`
const cardLine = new RegExp(`^${fileCardSource}$`, 'i')
const linkLine = /^\[([^\]]+)\]\((https?:\/\/[^)]+)\)$/

const objectStorage = /(?:^|\.)s3(?:[.-][a-z0-9-]+)*\.amazonaws\.com$/

/** Whether a link on its own line is an uploaded file. Older texts contain such links instead of file cards. */
function isFileCardUrl(address: string, cdnDomain: string): boolean {
  if (!URL.canParse(address)) return false
  const { hostname, pathname } = new URL(address)
  return (hostname === cdnDomain || objectStorage.test(hostname)) && !IMAGE_EXTS.test(pathname)
}

const attributeValue = (value: string) =>
  value.replaceAll('&', '&amp;').replaceAll('"', '&quot;').replaceAll('<', '&lt;')

const fileCardElement = (href: string, filename: string) =>
  `<div data-type="fileCard" data-href="${attributeValue(href)}" data-filename="${attributeValue(filename)}"></div>`

const possibleCard = /^([ \t]*)((?:!file)?\[.*\]\(.*\))[ \t]*$/gm

/** Converts lines that only contain a file to the element that the editor and renderer show as a card. */
export function preprocessFileCards(markdown: string, cdnDomain: string): string {
  let code: RangeSet | undefined
  return markdown.replace(possibleCard, (line, indent: string, text: string, start: number) => {
    const [, name, href] = cardLine.exec(text) ?? []
    const [, label, address] = href ? [] : (linkLine.exec(text) ?? [])
    if (!href && !(address && isFileCardUrl(address, cdnDomain))) return line
    code ??= new RangeSet(findCodeRanges(markdown))
    if (code.at(start)) return line
    // The indentation is kept, because it determines the list item to which the card belongs.
    return indent + (href ? fileCardElement(href, unescapeMarkdownLabel(name!)) : fileCardElement(address!, label!))
  })
}

export interface WrittenFileCard {
  index: number
  end: number
  href: string
  filename: string
}

/**
 * Finds file cards in a stored text, including those inside code. Older cards, which are ordinary links, are skipped.
 */
export function findFileCards(markdown: string): WrittenFileCard[] {
  return Array.from(markdown.matchAll(possibleCard)).flatMap(({ 0: line, 1: indent = '', 2: text = '', index }) => {
    const [, name, href] = cardLine.exec(text) ?? []
    if (href === undefined) return []
    return [{ index: index + indent.length, end: index + line.length, href, filename: unescapeMarkdownLabel(name!) }]
  })
}
