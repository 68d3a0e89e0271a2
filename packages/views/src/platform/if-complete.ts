/** A part of the bridge if it offers all of the named operations. */
export function ifComplete<API extends object>(
  part: Partial<API> | undefined,
  operations: readonly (keyof API)[],
): API | undefined {
  return part && operations.every((name) => typeof part[name] === 'function') ? (part as API) : undefined
}
