/** Whether a label contains all words of a query, in any order. `query` must be trimmed and in lower case. */
export const matchesFilterQuery = (label: string, query: string): boolean => {
  const text = label.toLowerCase()
  return query.split(/\s+/).every((word) => text.includes(word))
}
