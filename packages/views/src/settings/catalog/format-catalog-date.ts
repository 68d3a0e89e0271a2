/** Formats the date of an entry's last change. Returns an empty text if the time is missing or invalid. */
export function formatCatalogDate(time: string | null | undefined, locale: string): string {
  const moment = Date.parse(time ?? '')
  return Number.isNaN(moment) ? '' : new Date(moment).toLocaleDateString(locale, { dateStyle: 'medium' })
}
