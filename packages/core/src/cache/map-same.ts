/** Like `map`, but returns the same array when no item changed, so that components don't rerender. */
export function mapSame<T>(items: readonly T[], change: (item: T) => T): readonly T[] {
  let next: T[] | undefined
  items.forEach((item, n) => {
    const changed = change(item)
    if (changed !== item) (next ??= items.slice())[n] = changed
  })
  return next ?? items
}
