interface WithId {
  id: string
}
/** A list response: the entries under their own name, beside their total. */
type CountedList<Name extends string, Entry> = Record<Name, Entry[]> & { total: number }

/**
 * Adds an entry to a cached list. Does nothing if the list isn't cached, because a list with only this entry would look
 * complete.
 */
export function withAdded<Name extends string, Entry extends WithId>(
  list: CountedList<Name, Entry> | undefined,
  name: Name,
  entry: Entry,
): typeof list {
  if (!list || list[name].some(({ id }) => id === entry.id)) return list
  return { ...list, [name]: [...list[name], entry], total: list.total + 1 }
}

export function withoutEntry<Name extends string, Entry extends WithId>(
  list: CountedList<Name, Entry> | undefined,
  name: Name,
  entryId: string,
): typeof list {
  const left = list?.[name].filter(({ id }) => id !== entryId)
  if (!list || !left || left.length === list[name].length) return list
  return { ...list, [name]: left, total: list.total - 1 }
}
