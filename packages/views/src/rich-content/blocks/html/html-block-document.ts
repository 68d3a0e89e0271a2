import { EMBED_TOKENS, type EmbedTheme } from '../../../appearance/embed-theme.ts'
import { withFragmentNavShim } from '../fragment-nav-shim.ts'
import { frameScript, splitAtDoctype } from '../frame-script.ts'
import { inlineScripts, reportToPage } from './html-block-bridge.ts'

/** The page's theme, which is applied to the documents of blocks. */
export interface HtmlBlockTheme {
  declarations: string
  colorScheme: 'light' | 'dark'
}

export const NO_HTML_BLOCK_THEME: HtmlBlockTheme = { declarations: '', colorScheme: 'light' }

/** Documents are displayed on the block's background colour. */
export const HTML_BLOCK_EMBED_OPTIONS = { background: '--surface' }

export const htmlBlockTheme = ({ tokens, colorScheme }: EmbedTheme): HtmlBlockTheme => ({
  declarations: Object.entries(tokens)
    .map(([name, value]) => `${name}:${value}`)
    .join(';'),
  colorScheme,
})

const names = EMBED_TOKENS.map(({ name }) => name).join('|')
const TOKEN = new RegExp(`(?:${names})(?![\\w-])`)
const USED_TOKEN = new RegExp(`var\\(\\s*(?:${names})(?![\\w-])`)

export const mentionsThemeTokens = (html: string): boolean => TOKEN.test(html)

/**
 * Whether a document uses the theme's colours. Only then do form controls and scrollbars match the theme. Other
 * documents get a light background.
 */
const usesThemeTokens = (html: string): boolean => USED_TOKEN.test(html)

export function buildHtmlBlockDocument(html: string, { declarations, colorScheme }: HtmlBlockTheme): string {
  const [doctype, rest] = splitAtDoctype(html)
  const scheme = usesThemeTokens(html) ? `color-scheme:${colorScheme}` : ''
  const style = `<style>:root{${[declarations, scheme].filter(Boolean).join(';')}}</style>`
  return withFragmentNavShim(doctype + style + frameScript(reportToPage, inlineScripts(html)) + rest)
}
