import { ContentString, isDeleted, Item, iterateDeletedStructs, XmlText, type Transaction, type XmlFragment } from 'yjs'

/** The length of "######", the longest Markdown that turns a line into something else. */
const LONGEST_MARKER = 6

/** Returns the characters that a line had before the transaction. */
function lettersBefore(line: XmlText, { beforeState, deleteSet, doc }: Transaction) {
  const letters: { letter: string; deleted: boolean; typed: number }[] = []
  // Reads the private list of items, because the public methods of Yjs leave out deleted text.
  // oxlint-disable-next-line no-underscore-dangle
  for (let item = line._start; item; item = item.right) {
    const { content, deleted, id } = item
    if (!(content instanceof ContentString) || id.clock >= (beforeState.get(id.client) ?? 0)) continue
    if (deleted && !isDeleted(deleteSet, id)) continue
    // The clock increases with each character that this user types.
    const typed = (offset: number) => (id.client === doc.clientID ? id.clock + offset : -1)
    letters.push(...content.str.split('').map((letter, offset) => ({ letter, deleted, typed: typed(offset) })))
  }
  return letters
}

const plainText = (text: XmlText) => (text.toDelta() as { insert: string }[]).map(({ insert }) => insert).join('')

/** Adds the characters that the copy lacks. Returns false if it isn't a copy of the line. */
function completeCopy(copy: XmlText, line: XmlText, letters: ReturnType<typeof lettersBefore>): boolean {
  const missing = letters.length - copy.length
  // The line itself may still exist, with only the missing characters in it.
  if (missing < 0 || (line.length > 0 && line.length !== missing)) return false
  const clocks = letters.flatMap(({ typed }) => (typed < 0 ? [] : [typed])).toSorted((one, other) => one - other)
  const since = missing === 0 ? Infinity : clocks.at(-missing)
  if (since === undefined) return false
  const copied = letters.filter(({ typed }) => typed < since)
  if (copied.some(({ deleted }) => !deleted)) return false
  if (copied.map(({ letter }) => letter).join('') !== plainText(copy)) return false
  letters.forEach(({ letter, typed }, index) => typed >= since && copy.insert(index, letter))
  line.delete(0, line.length)
  return true
}

/**
 * Keeps what this user types into a line while somebody else moves it, for example by indenting a list item. The editor
 * moves a line by deleting it and inserting a copy. The copy lacks the last characters that this user has typed if the
 * other one hadn't received them yet. This function adds them.
 */
export function keepTypedText(transaction: Transaction, text: XmlFragment): void {
  const { beforeState, deleteSet } = transaction
  const lines = new Set<XmlText>()
  iterateDeletedStructs(transaction, deleteSet, (deleted) => {
    if (deleted instanceof Item && deleted.parent instanceof XmlText) lines.add(deleted.parent)
  })
  if (lines.size === 0) return
  const texts = [...text.createTreeWalker((node) => node instanceof XmlText)] as XmlText[]
  const copies = texts
    .filter(({ _item: item, length }) => length > 0 && item!.id.clock >= (beforeState.get(item!.id.client) ?? 0))
    // If one line begins like another, each must find its own copy.
    .toSorted((one, other) => other.length - one.length)
  for (const line of lines) {
    const letters = lettersBefore(line, transaction)
    let index = -1
    // The copy may also lack what the other user typed to turn the line into something else, such as "-" for a list.
    for (let marker = 0; marker <= LONGEST_MARKER && index < 0; marker += 1)
      index = copies.findIndex((copy) => completeCopy(copy, line, letters.slice(marker)))
    if (index >= 0) copies.splice(index, 1)
  }
}
