/** Formatting a longer text would hold the page for a second and more. */
const LONGEST_FORMATTED_TEXT = 200_000

/** Whether a text is too long to be formatted, and is shown as it is stored. Estimates of its height ask the same. */
export const rendersAsPlainText = (markdown: string): boolean => markdown.length > LONGEST_FORMATTED_TEXT
