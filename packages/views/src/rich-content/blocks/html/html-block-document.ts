import { EMBED_TOKENS, type EmbedTheme } from '../../../appearance/embed-theme.ts'
import { withFragmentNavShim } from '../fragment-nav-shim.ts'
import { frameScript, splitAtDoctype } from '../frame-script.ts'
import { inlineScripts, reportToPage } from './html-block-bridge.ts'

/** The page's theme, as a block's document takes it over. */
export interface HtmlBlockTheme {
  declarations: string
  colorScheme: 'light' | 'dark'
}

export const NO_HTML_BLOCK_THEME: HtmlBlockTheme = { declarations: '', colorScheme: 'light' }

/** The block's own ground, on which its document lies. */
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

/** A document that paints with the theme's colours gets form controls and scroll bars to match; any other one stays on light ground. */
const usesThemeTokens = (html: string): boolean => USED_TOKEN.test(html)

export function buildHtmlBlockDocument(html: string, { declarations, colorScheme }: HtmlBlockTheme): string {
  const [doctype, rest] = splitAtDoctype(html)
  const scheme = usesThemeTokens(html) ? `color-scheme:${colorScheme}` : ''
  const style = `<style>:root{${[declarations, scheme].filter(Boolean).join(';')}}</style>`
  return withFragmentNavShim(doctype + style + frameScript(reportToPage, inlineScripts(html)) + rest)
}
