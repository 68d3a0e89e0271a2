/** Rendering a longer text as Markdown would block the page for more than a second. */
const LONGEST_FORMATTED_TEXT = 200_000

/** Whether a text is too long to be rendered as Markdown. Height estimates use this as well. */
export const rendersAsPlainText = (markdown: string): boolean => markdown.length > LONGEST_FORMATTED_TEXT
