interface WithId {
  id: string
}
/** A list as the server answers it: under its own name, beside the number of its entries. */
type CountedList<Name extends string, Entry> = Record<Name, Entry[]> & { total: number }

/** A list that isn't cached stays so, or one entry would pass for all of them. */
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
