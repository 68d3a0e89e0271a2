/** The issue number in a search text: "12", or the number in an identifier. */
export function parseSearchQueryNumber(query: string): number | undefined {
  const [, digits] = /^(?:[a-z][a-z0-9]*-)?(\d+)$/i.exec(query.trim()) ?? []
  const number = Number(digits)
  return Number.isSafeInteger(number) && number > 0 ? number : undefined
}

const plain = (text: string): string => text.trim().toLowerCase()

/**
 * Whether the search text is this issue's identifier, number or title. Such an issue comes first in all results,
 * whatever its status.
 */
export function isIssueDirectHit({ identifier, title }: { identifier: string; title: string }, query: string): boolean {
  const typed = plain(query)
  if (typed === '') return false
  const number = parseSearchQueryNumber(query)
  return (
    typed === plain(identifier) ||
    typed === plain(title) ||
    (number !== undefined && number === Number(identifier.split('-').at(-1)))
  )
}

export const isProjectDirectHit = ({ title }: { title: string }, query: string): boolean =>
  plain(query) !== '' && plain(query) === plain(title)
