import { findCodeRanges } from './code-ranges.ts'
import { unescapeMarkdownLabel } from './escapes.ts'
import { RangeSet } from './ranges.ts'

const hex = '[0-9a-fA-F]'
const attachment = `/api/attachments/${hex}{8}-${hex}{4}-${hex}{4}-${hex}{4}-${hex}{12}/download`
/** What may stand as the address of a file card. */
export const FILE_CARD_URL_PATTERN = new RegExp(`/uploads/[^)]*|https?://[^)]+|${attachment}`)

const allowed = new RegExp(`^(?:https?://|/uploads/|${attachment}$)`, 'i')
/** Whether a card's address may be opened. No stored card leads anywhere else. */
export const isAllowedFileCardHref = (href: string): boolean => allowed.test(href)

/** A file card from where it begins in a text, with its name still escaped. */
export const fileCardSource = `!file\\[((?:\\\\.|[^\\]\\\\])*)\\]\\((${FILE_CARD_URL_PATTERN.source})\\)`
const cardLine = new RegExp(`^${fileCardSource}$`, 'i')
const linkLine = /^\[([^\]]+)\]\((https?:\/\/[^)]+)\)$/

const objectStorage = /(?:^|\.)s3(?:[.-][a-z0-9-]+)*\.amazonaws\.com$/
/** Pictures are shown as such, not as files. */
export const IMAGE_EXTS = /\.(?:png|jpe?g|gif|webp|svg|ico|bmp|tiff?)$/i

/** Whether a link that fills its line is an uploaded file, as stored before there were cards. */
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

/** Turns lines that are nothing but a file into the element that editor and renderer draw as a card. */
export function preprocessFileCards(markdown: string, cdnDomain: string): string {
  let code: RangeSet | undefined
  return markdown.replace(possibleCard, (line, indent: string, text: string, start: number) => {
    const [, name, href] = cardLine.exec(text) ?? []
    const [, label, address] = href ? [] : (linkLine.exec(text) ?? [])
    if (!href && !(address && isFileCardUrl(address, cdnDomain))) return line
    code ??= new RangeSet(findCodeRanges(markdown))
    if (code.at(start)) return line
    // The indentation says to which list item a card belongs.
    return indent + (href ? fileCardElement(href, unescapeMarkdownLabel(name!)) : fileCardElement(address!, label!))
  })
}

export interface WrittenFileCard {
  index: number
  end: number
  href: string
  filename: string
}

/** The lines of a stored text that are file cards, also those inside code. Older cards, which are plain links, are left out. */
export function findFileCards(markdown: string): WrittenFileCard[] {
  return Array.from(markdown.matchAll(possibleCard)).flatMap(({ 0: line, 1: indent = '', 2: text = '', index }) => {
    const [, name, href] = cardLine.exec(text) ?? []
    if (href === undefined) return []
    return [{ index: index + indent.length, end: index + line.length, href, filename: unescapeMarkdownLabel(name!) }]
  })
}
