import { escapeMarkdownLabel } from '../markdown/escapes.ts'

export interface TitleLink {
  /** The link as Markdown, for plain-text fields. */
  text: string
  /** The link as HTML, for rich-text editors. */
  html: string
}

/** A link with a title, for both kinds of editors. Pass it to `copyTextAndHtml`. */
export const titleLinkPayload = (label: string, url: string): TitleLink => ({
  text: `[${escapeMarkdownLabel(label).replaceAll('<', '\\<')}](${url})`,
  html: `<a href="${escapeHtmlAttribute(url)}">${escapeHtmlText(label)}</a>`,
})

export const escapeHtmlText = (value: string): string =>
  value.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;').replaceAll('"', '&quot;')

export const escapeHtmlAttribute = (value: string): string => escapeHtmlText(value).replaceAll("'", '&#39;')
