/** `query` is trimmed and in lower case. Every word of it has to be there, in any order. */
export const matchesFilterQuery = (label: string, query: string): boolean => {
  const text = label.toLowerCase()
  return query.split(/\s+/).every((word) => text.includes(word))
}
