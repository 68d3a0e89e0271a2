export const isSameSet = (one: ReadonlySet<unknown>, other: ReadonlySet<unknown>): boolean =>
  one === other || (one.size === other.size && [...one].every((value) => other.has(value)))
