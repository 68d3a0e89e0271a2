/** Formats a date without the time. Returns an empty text if it is missing or invalid. */
export function formatCatalogDate(time: string | null | undefined, locale: string): string {
  const moment = Date.parse(time ?? '')
  return Number.isNaN(moment) ? '' : new Date(moment).toLocaleDateString(locale, { dateStyle: 'medium' })
}
