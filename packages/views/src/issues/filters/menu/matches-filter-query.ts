/** Whether a label contains a query, or words that begin with those of the query. `query` must be trimmed and in lower case. */
export const matchesFilterQuery = (label: string, query: string): boolean => {
  const text = ` ${label.toLowerCase()}`
  return text.includes(query) || query.split(/\s+/).every((word) => text.includes(` ${word}`))
}
