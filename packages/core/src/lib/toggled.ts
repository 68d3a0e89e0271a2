/** A copy of the list with the value added, or removed if it was there. */
export const toggled = <Value>(
  list: readonly Value[],
  value: Value,
  isSame: (one: Value, other: Value) => boolean = Object.is,
): Value[] => {
  const rest = list.filter((held) => !isSame(held, value))
  return rest.length < list.length ? rest : [...list, value]
}
