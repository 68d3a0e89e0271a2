/**
 * The Markdown of an empty paragraph: a no-break space, so that agents, emails and previews get an empty line. Texts from
 * other sources, and older ones, have `&nbsp;` instead.
 */
export const EMPTY_PARAGRAPH = '\u{A0}'

export const isEmptyParagraph = (content: string): boolean => content === EMPTY_PARAGRAPH || content === '&nbsp;'
