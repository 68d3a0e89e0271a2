/** A list with the value, if it was without it, and without it otherwise. */
export const toggled = <Value>(
  list: readonly Value[],
  value: Value,
  isSame: (one: Value, other: Value) => boolean = Object.is,
): Value[] => {
  const rest = list.filter((held) => !isSame(held, value))
  return rest.length < list.length ? rest : [...list, value]
}
