/** The day on which an entry was changed last. Empty for a missing or unreadable time. */
export function formatCatalogDate(time: string | null | undefined, locale: string): string {
  const moment = Date.parse(time ?? '')
  return Number.isNaN(moment) ? '' : new Date(moment).toLocaleDateString(locale)
}
