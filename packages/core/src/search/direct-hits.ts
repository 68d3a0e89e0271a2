/** The number of the issue that somebody looks for: "12", or the one behind the hyphen of an identifier. */
export function parseSearchQueryNumber(query: string): number | undefined {
  const [, digits] = /^(?:[a-z][a-z0-9]*-)?(\d+)$/i.exec(query.trim()) ?? []
  const number = Number(digits)
  return Number.isSafeInteger(number) && number > 0 ? number : undefined
}

const plain = (text: string): string => text.trim().toLowerCase()

/** Whether the words name this one issue. Such an issue stands first in every search, whatever its status. */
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
