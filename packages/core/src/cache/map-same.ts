/** Like `map`, but answers the very same list when nothing in it changed, so that screens showing it don't draw again. */
export function mapSame<T>(items: readonly T[], change: (item: T) => T): readonly T[] {
  let next: T[] | undefined
  items.forEach((item, n) => {
    const changed = change(item)
    if (changed !== item) (next ??= items.slice())[n] = changed
  })
  return next ?? items
}
