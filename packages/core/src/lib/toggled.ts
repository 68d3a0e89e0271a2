/** A copy of the list with the value added, or removed if it was there. */
export const toggled = <Value>(
  list: readonly Value[],
  value: Value,
  isSame: (one: Value, other: Value) => boolean = Object.is,
): Value[] => {
  const rest = list.filter((held) => !isSame(held, value))
  return rest.length < list.length ? rest : [...list, value]
}

/** A copy of the set with the value added, or removed if it was there. */
export function toggledInSet<Value>(set: ReadonlySet<Value>, value: Value): Set<Value> {
  const next = new Set(set)
  if (!next.delete(value)) next.add(value)
  return next
}
