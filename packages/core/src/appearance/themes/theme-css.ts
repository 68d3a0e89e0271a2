import { isSafeThemeAsset, themeAssetPath } from './theme-assets.ts'
import type { ThemeRecord } from './theme-record.ts'

/**
 * A theme's style sheet applies to a page with private data, so it must not be able to send any of it: no rule may load
 * anything but the theme's own files. The scanner tokenises names, escapes, comments and strings like the browser. In
 * doubt it treats a sequence as a function call.
 */

export const THEME_CSS_MAX_LENGTH = 512 * 1024
/** The limit for the result, which contains each file at every place that uses it. */
const REWRITTEN_MAX_LENGTH = 16 * 1024 * 1024

const BLOCKED_FUNCTION = /^(?:(?:-[a-z]+-)?(?:image-set|cross-fade|element|image)|expression|src)$/
const BLOCKED_IDENT = new Set(['behavior', '-ms-behavior', '-moz-binding', 'url'])
const BLOCKED_AT_RULE = new Set(['import'])
/** A reference to an element of the page, such as an SVG filter. */
const ELEMENT_REFERENCE = /^#[\w-]+$/

export interface ThemeCssProblem {
  line: number
  message: string
}
export type ThemeCssResult = { ok: true; css: string } | { ok: false; problems: ThemeCssProblem[] }

// `charCodeAt` returns NaN after the end of the text, so all of these return false there.
const isNewline = (code: number) => code === 0x0a || code === 0x0d || code === 0x0c
const isSpace = (code: number) => code === 0x20 || code === 0x09 || isNewline(code)
const isDigit = (code: number) => code >= 0x30 && code <= 0x39
const isHexDigit = (code: number) => isDigit(code) || ((code | 0x20) >= 0x61 && (code | 0x20) <= 0x66)
const isNameStart = (code: number) => ((code | 0x20) >= 0x61 && (code | 0x20) <= 0x7a) || code === 0x5f || code >= 0x80
const isNamePart = (code: number) => isNameStart(code) || isDigit(code) || code === 0x2d
const isQuote = (code: number) => code === 0x22 || code === 0x27
const lowerAscii = (name: string) => name.replace(/[A-Z]+/g, (capitals) => capitals.toLowerCase())

/** A token and the position after it. `text` is undefined if it is malformed. */
interface Reading<Text = string> {
  text: Text
  end: number
}

/** A tokeniser for style sheets. All positions are offsets in `css`. */
function createReader(css: string) {
  const at = (position: number) => css.charCodeAt(position)
  const afterNewline = (position: number) => position + (at(position) === 0x0d && at(position + 1) === 0x0a ? 2 : 1)

  const skipSpace = (position: number) => {
    while (isSpace(at(position))) position++
    return position
  }

  const isEscape = (position: number) =>
    at(position) === 0x5c && position + 1 < css.length && !isNewline(at(position + 1))

  const isIdentifier = (position: number) => {
    if (at(position) !== 0x2d) return isNameStart(at(position)) || isEscape(position)
    return isNameStart(at(position + 1)) || at(position + 1) === 0x2d || isEscape(position + 1)
  }

  /** `start` is the position after the backslash. */
  const readEscape = (start: number): Reading => {
    let end = start
    while (end < start + 6 && isHexDigit(at(end))) end++
    if (end === start) {
      const character = String.fromCodePoint(css.codePointAt(start)!)
      return { text: character, end: start + character.length }
    }
    const code = Number.parseInt(css.slice(start, end), 16)
    const isCharacter = code > 0 && code <= 0x10ffff && !(code >= 0xd800 && code <= 0xdfff)
    return {
      text: isCharacter ? String.fromCodePoint(code) : '\ufffd',
      end: isSpace(at(end)) ? afterNewline(end) : end,
    }
  }

  const readName = (start: number): Reading => {
    let text = ''
    let plain = start
    let end = start
    for (;;) {
      if (isNamePart(at(end))) end++
      else if (isEscape(end)) {
        const escaped = readEscape(end + 1)
        text += css.slice(plain, end) + escaped.text
        plain = end = escaped.end
      } else return { text: text + css.slice(plain, end), end }
    }
  }

  /**
   * `start` is the position of the opening quote. Only a line break makes a string unterminated. The end of the style
   * sheet closes it.
   */
  const readString = (start: number): Reading<string | undefined> => {
    const quote = at(start)
    let text = ''
    let plain = start + 1
    let end = plain
    while (end < css.length) {
      const code = at(end)
      if (code === quote) return { text: text + css.slice(plain, end), end: end + 1 }
      if (isNewline(code)) return { text: undefined, end }
      if (code !== 0x5c) {
        end++
        continue
      }
      text += css.slice(plain, end)
      if (isNewline(at(end + 1))) end = afterNewline(end + 1)
      else if (end + 1 === css.length) end++
      else {
        const escaped = readEscape(end + 1)
        text += escaped.text
        end = escaped.end
      }
      plain = end
    }
    return { text: text + css.slice(plain, end), end }
  }

  const readUnquotedAddress = (start: number): Reading<string | undefined> => {
    let text = ''
    let end = start
    for (;;) {
      const code = at(end)
      if (code === 0x29) return { text, end: end + 1 }
      if (isSpace(code)) {
        end = skipSpace(end)
        if (at(end) === 0x29) return { text, end: end + 1 }
        break
      }
      if (isEscape(end)) {
        const escaped = readEscape(end + 1)
        text += escaped.text
        end = escaped.end
      } else if (code === 0x5c || code === 0x28 || isQuote(code) || !(code >= 0x20 && code !== 0x7f)) break
      else text += css[end++]!
    }
    const close = css.indexOf(')', end)
    return { text: undefined, end: close < 0 ? css.length : close + 1 }
  }

  return {
    at,
    isIdentifier,
    readName,
    readString,
    /** `start` is the position after "url(". The returned `end` is after the closing parenthesis. */
    readAddress: (start: number): Reading<string | undefined> => {
      const first = skipSpace(start)
      if (!isQuote(at(first))) return readUnquotedAddress(first)
      const { text, end } = readString(first)
      if (text === undefined) return { text, end }
      const close = skipSpace(end)
      return at(close) === 0x29 ? { text, end: close + 1 } : { text: undefined, end: close }
    },
  }
}

/**
 * Returns the line number of a position, starting at 1. Ask for positions in ascending order, because the text is
 * scanned only once.
 */
function createLineCounter(css: string): (position: number) => number {
  const lineEnd = /\r\n?|[\n\f]/g
  let line = 1
  let next = lineEnd.exec(css)
  return (position) => {
    for (; next && next.index < position; next = lineEnd.exec(css)) line++
    return line
  }
}

/** Validates a theme's style sheet, and replaces the paths of the theme's own files by their data URLs. */
export function sanitizeThemeCss(css: string, assets: Readonly<Record<string, string>> = {}): ThemeCssResult {
  if (css.length > THEME_CSS_MAX_LENGTH)
    return { ok: false, problems: [{ line: 1, message: 'CSS is larger than 512 KB' }] }
  const { at, isIdentifier, readName, readString, readAddress } = createReader(css)
  const lineOf = createLineCounter(css)
  const problems: ThemeCssProblem[] = []
  const report = (position: number, message: string) => problems.push({ line: lineOf(position), message })

  const known = new Map<string, string | undefined>()
  const assetAt = (reference: string) => {
    const path = themeAssetPath(reference)
    if (path === undefined || !Object.hasOwn(assets, path)) return undefined
    if (!known.has(path)) known.set(path, isSafeThemeAsset(assets[path]) ? assets[path] : undefined)
    return known.get(path)
  }

  const pieces: string[] = []
  let copied = 0
  let length = css.length
  const checkAddress = (start: number, { text, end }: Reading<string | undefined>) => {
    const asset = text === undefined ? undefined : assetAt(text)
    if (text === undefined) report(start, 'Malformed url()')
    else if (ELEMENT_REFERENCE.test(text)) return
    else if (asset === undefined)
      report(start, `url(${JSON.stringify(text)}) must point to a file in the theme's assets`)
    else {
      const hadRoom = length <= REWRITTEN_MAX_LENGTH
      length += asset.length
      if (length <= REWRITTEN_MAX_LENGTH) {
        pieces.push(css.slice(copied, start), `url("${asset}")`)
        copied = end
      } else if (hadRoom) report(start, "With the theme's assets written into it, the CSS is larger than 16 MB")
    }
  }

  let position = 0
  while (position < css.length) {
    const start = position
    const code = at(start)
    if (code === 0x2f && at(start + 1) === 0x2a) {
      const close = css.indexOf('*/', start + 2)
      position = close < 0 ? css.length : close + 2
    } else if (code === 0x3c && css.startsWith('<!--', start)) {
      // The browser reads "<!--" as one token. Otherwise its hyphens would start a name that hides the function after
      // it.
      position += 4
    } else if (isQuote(code)) {
      const { text, end } = readString(start)
      if (text === undefined) report(start, 'Unterminated string')
      position = end
    } else if (code === 0x40 && isIdentifier(start + 1)) {
      const { text, end } = readName(start + 1)
      const name = text.toLowerCase()
      if (BLOCKED_AT_RULE.has(name)) report(start, `@${name} is not allowed`)
      position = end
    } else if (isIdentifier(start)) {
      const { text, end } = readName(start)
      const name = lowerAscii(text)
      position = end
      if (at(end) === 0x28) {
        position = end + 1
        if (name === 'url') {
          const address = readAddress(position)
          checkAddress(start, address)
          position = address.end
        } else if (BLOCKED_FUNCTION.test(name)) report(start, `${name}() is not allowed`)
      } else if (BLOCKED_IDENT.has(name)) report(start, `${text} is not allowed`)
    } else position++
  }
  return problems.length > 0 ? { ok: false, problems } : { ok: true, css: pieces.join('') + css.slice(copied) }
}

const checked = new WeakMap<object, string>()

/** A theme's style sheet as it is added to the page. Empty if it is invalid. */
export function themeCss(theme: Pick<ThemeRecord, 'css' | 'assets'>): string {
  let css = checked.get(theme)
  if (css === undefined) {
    const result = theme.css ? sanitizeThemeCss(theme.css, theme.assets) : undefined
    css = result?.ok ? result.css : ''
    checked.set(theme, css)
  }
  return css
}
