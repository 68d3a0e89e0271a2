/** Returns part of the desktop bridge if it has all of the named operations. */
export function ifComplete<API extends object>(
  part: Partial<API> | undefined,
  operations: readonly (keyof API)[],
): API | undefined {
  return part && operations.every((name) => typeof part[name] === 'function') ? (part as API) : undefined
}
