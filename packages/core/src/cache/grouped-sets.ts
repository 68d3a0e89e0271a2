/** Sets by name. A set is removed with its last member. */
export type GroupedSets<T> = Map<string, Set<T>>

export function put<T>(sets: GroupedSets<T>, name: string, value: T): void {
  const set = sets.get(name)
  if (set) set.add(value)
  else sets.set(name, new Set([value]))
}

export function drop<T>(sets: GroupedSets<T>, name: string, value: T): void {
  const set = sets.get(name)
  if (set?.delete(value) && set.size === 0) sets.delete(name)
}
