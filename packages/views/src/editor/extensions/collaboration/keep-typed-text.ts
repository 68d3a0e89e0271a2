import { ContentString, isDeleted, Item, iterateDeletedStructs, XmlText, type Transaction, type XmlFragment } from 'yjs'

/** The length of "######", the longest Markdown that turns a line into something else. */
const LONGEST_MARKER = 6

interface Letter {
  letter: string
  /** Increases with each character that this user types. It is -1 for characters by others. */
  clock: number
}

/** Returns the characters that a line had before the transaction. */
function lettersBefore(line: XmlText, { beforeState, deleteSet, doc }: Transaction): Letter[] {
  const letters: Letter[] = []
  // Reads the private list of items, because the public methods of Yjs leave out deleted text.
  // oxlint-disable-next-line no-underscore-dangle
  for (let item = line._start; item; item = item.right) {
    const { content, deleted, id } = item
    if (!(content instanceof ContentString) || id.clock >= (beforeState.get(id.client) ?? 0)) continue
    if (deleted && !isDeleted(deleteSet, id)) continue
    const clockAt = (offset: number) => (id.client === doc.clientID ? id.clock + offset : -1)
    letters.push(...content.str.split('').map((letter, offset) => ({ letter, clock: clockAt(offset) })))
  }
  return letters
}

const plainText = (text: XmlText) => (text.toDelta() as { insert: string }[]).map(({ insert }) => insert).join('')

interface AddedLine {
  line: XmlText
  content: string
}

/**
 * Adds the characters that the copy lacks: the last ones that this user has typed, so those with the highest `clocks`.
 * Returns false if it isn't a copy of the old line.
 */
function completeCopy({ line: copy, content }: AddedLine, old: XmlText, letters: Letter[], clocks: number[]): boolean {
  const missing = letters.length - content.length
  if (missing < 0 || (old.length > 0 && old.length !== missing)) return false
  const since = missing === 0 ? Infinity : clocks.at(-missing)
  if (since === undefined) return false
  let index = 0
  for (const { letter, clock } of letters) if (clock < since && content[index++] !== letter) return false
  letters.forEach(({ letter, clock }, place) => clock >= since && copy.insert(place, letter))
  old.delete(0, old.length)
  return true
}

/**
 * Keeps what this user types into a line while somebody else moves the line, for example by indenting a list item. The
 * editor moves a line by deleting it and inserting a copy. If the other user hadn't received this user's last characters
 * yet, the copy lacks them. This function adds them to the copy.
 */
export function keepTypedText(transaction: Transaction, text: XmlFragment): void {
  const { beforeState, deleteSet } = transaction
  const changed = new Set<XmlText>()
  iterateDeletedStructs(transaction, deleteSet, (deleted) => {
    if (deleted instanceof Item && deleted.parent instanceof XmlText) changed.add(deleted.parent)
  })
  if (changed.size === 0) return
  const lines = [...text.createTreeWalker((node) => node instanceof XmlText)] as XmlText[]
  const added = lines
    .filter(({ _item: item, length }) => length > 0 && item!.id.clock >= (beforeState.get(item!.id.client) ?? 0))
    .map((line) => ({ line, content: plainText(line) }))
    // Longest first, so that a line isn't matched with the copy of a shorter line that begins with the same words.
    .toSorted((one, other) => other.content.length - one.content.length)
  for (const old of changed) {
    // Moving a line deletes it at its old place, so a line that still has text wasn't moved. The last line of a text is an
    // exception: the editor only empties it, and characters that the other user hadn't received yet stay in it.
    if (old.length > 0 && old !== lines.at(-1)) continue
    const letters = lettersBefore(old, transaction)
    const clocks = letters.flatMap(({ clock }) => (clock < 0 ? [] : [clock])).toSorted((one, other) => one - other)
    // If the other user typed Markdown such as "- " to turn the line into a list item, the copy begins after that.
    for (let marker = 0; marker <= LONGEST_MARKER; marker += 1) {
      const rest = letters.slice(marker)
      const index = added.findIndex((copy) => completeCopy(copy, old, rest, clocks))
      if (index < 0) continue
      added.splice(index, 1)
      break
    }
  }
}
