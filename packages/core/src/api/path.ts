/** Builds the path of a request: path`/api/issues/${id}`. Every value is escaped, so it stays one segment. */
export const path = (texts: TemplateStringsArray, ...values: (string | number)[]): string =>
  checkedPath(String.raw({ raw: texts }, ...values.map((value) => encodeURIComponent(value))))

/** Refuses "." and "..". URLs resolve them even when they are escaped, so such an id could reach another endpoint. */
export function checkedPath(fullPath: string): string {
  if (/(^|\/)\.\.?(\/|$)/.test(fullPath)) throw new Error(`Not a path of the server: ${fullPath}`)
  return fullPath
}

type QueryValue = string | number | boolean | undefined

/**
 * The query with its leading "?", or an empty string if every value is undefined. An empty string is sent as `key=`.
 */
export function queryString<Values extends { [Key in keyof Values]: QueryValue }>(values: Values): string {
  const query = new URLSearchParams()
  for (const [key, value] of Object.entries<QueryValue>(values))
    if (value !== undefined) query.append(key, String(value))
  return query.size ? `?${query}` : ''
}
