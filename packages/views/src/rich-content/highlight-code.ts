import { fileExtension } from '@quorvel/core/attachments/preview-kind.ts'
import { RecentlyUsedMap } from '@quorvel/core/lib/recently-used-map.ts'
import { splitLongParts } from '@quorvel/ui/lib/long-word.tsx'
import { codeLowlight, type CodeGrammars } from '../editor/extensions/code-block/code-lowlight.ts'

type TokenTree = ReturnType<CodeGrammars['highlight']>
type Token = TokenTree['children'][number]
type TokenElement = Extract<Token, { type: 'element' }>

const normalizeLanguage = (language = '') => language.trim().toLowerCase()

/** Returns the tokens of a text. Without a known language it stays plain, because detection would be slow and unreliable. */
export function highlightCode(value: string, language?: string): TokenTree {
  const name = normalizeLanguage(language)
  return codeLowlight.highlight(name && codeLowlight.registered(name) ? name : 'plaintext', value)
}

/** Escapes text for the content of an element. Not sufficient for attributes, because quotes are kept. */
export const escapeHtml = (text: string): string =>
  text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;')

function wrapInTag({ tagName, properties }: TokenElement, html: string): string {
  const classes = properties['className']
  return `<${tagName}${Array.isArray(classes) ? ` class="${classes.join(' ')}"` : ''}>${html}</${tagName}>`
}

const textToHtml = (text: string): string =>
  splitLongParts(text)
    .map(({ part, className }) =>
      className ? `<span class="${className}">${escapeHtml(part)}</span>` : escapeHtml(part),
    )
    .join('')

function toHtml(tokens: readonly Token[]): string {
  let html = ''
  for (const token of tokens) {
    if (token.type === 'text') html += textToHtml(token.value)
    else if (token.type === 'element') html += wrapInTag(token, toHtml(token.children))
  }
  return html
}

const HIGHLIGHTED_HTML_LIMIT = 300
const highlightedHtml = new RecentlyUsedMap<string, string>(HIGHLIGHTED_HTML_LIMIT)

/** Cached, because lists mount the same blocks repeatedly. Throws if the highlighter fails. */
export const highlightCodeHtml = (value: string, language?: string): string =>
  highlightedHtml.getOrMake(`${normalizeLanguage(language)}\0${value}`, () =>
    toHtml(highlightCode(value, language).children),
  )

/** Returns null if highlighting fails. The caller must then show the plain text. */
export function highlightBlock(text: string, language?: string): string | null {
  try {
    return toHtml(highlightCode(text, language).children)
  } catch {
    return null
  }
}

/**
 * Returns the HTML of each line with all its tags closed. The text is highlighted as a whole, so that comments and
 * strings with several lines are recognised. Returns null if highlighting fails.
 */
export function highlightToLines(text: string, language?: string): string[] | null {
  const lines = ['']
  const walk = (tokens: readonly Token[], around: readonly TokenElement[]) => {
    for (const token of tokens) {
      if (token.type === 'element') walk(token.children, [...around, token])
      if (token.type !== 'text') continue
      token.value.split('\n').forEach((piece, index) => {
        if (index > 0) lines.push('')
        if (piece)
          lines[lines.length - 1] += around.reduceRight((html, element) => wrapInTag(element, html), textToHtml(piece))
      })
    }
  }
  try {
    walk(highlightCode(text, language).children, [])
    return lines
  } catch {
    return null
  }
}

const extensionsByGrammar = {
  bash: 'bash sh zsh',
  c: 'c h',
  cpp: 'cc cpp hpp',
  csharp: 'cs',
  css: 'css',
  go: 'go',
  ini: 'toml',
  java: 'java',
  javascript: 'cjs js jsx mjs',
  json: 'json',
  kotlin: 'kt',
  lua: 'lua',
  markdown: 'md',
  perl: 'pl',
  php: 'php',
  python: 'py',
  r: 'r',
  ruby: 'rb',
  rust: 'rs',
  scala: 'scala',
  scss: 'scss',
  sql: 'sql',
  swift: 'swift',
  typescript: 'ts tsx',
  xml: 'htm html xml',
  yaml: 'yaml yml',
}

const LANGUAGE_BY_EXTENSION = new Map(
  Object.entries(extensionsByGrammar).flatMap(([grammar, extensions]) =>
    extensions.split(' ').map((extension) => [extension, grammar]),
  ),
)

export const languageForPath = (path: string): string | undefined => LANGUAGE_BY_EXTENSION.get(fileExtension(path))

/** Returns the HTML of lines, to which the style sheet adds line numbers. */
export const numberedLinesHtml = (lines: readonly string[]): string =>
  lines.map((line, index) => `<span class="code-line" data-line="${index + 1}"><span>${line}</span></span>`).join('')
