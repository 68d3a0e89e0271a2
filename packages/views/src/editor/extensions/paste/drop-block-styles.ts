/**
 * Removes the font styles of headings, quotes and header cells from copied HTML. Browsers add the page's styles to what
 * is copied, which would make the whole text of these blocks bold or italic.
 */
export function dropBlockStyles(copied: HTMLElement): void {
  for (const { style } of copied.querySelectorAll<HTMLElement>('h1, h2, h3, h4, h5, h6, th, blockquote'))
    for (const property of ['font-weight', 'font-style']) style.removeProperty(property)
}
