/**
 * Removes the font styles of headings, quotes and header cells from copied HTML. Browsers add the page's styles to what
 * is copied, which would make the whole text of these blocks bold or italic.
 */
export const dropBlockStyles = (html: string): string =>
  html.replaceAll(/<(?:h[1-6]|th|blockquote)\s[^>]*>/gi, (tag) => tag.replaceAll(/font-(?:weight|style):[^;">]*/gi, ''))
