import { Extension } from '@tiptap/core'
import { XmlElement, type Doc, type Transaction } from 'yjs'

const isItem = (shared: unknown): shared is XmlElement =>
  shared instanceof XmlElement && (shared.nodeName === 'listItem' || shared.nodeName === 'taskItem')

const beginsWell = (item: XmlElement): boolean => {
  const first = item.length > 0 ? item.get(0) : undefined
  return first instanceof XmlElement && first.nodeName === 'paragraph'
}

/**
 * Two people can each take a paragraph out of the same list item, so that only its nested list is left. The binding would delete
 * such an item with all that is in it, for everyone; with a paragraph to begin with it stays.
 */
export const RepairMergedItems = Extension.create<{ document: Doc | null }>({
  name: 'repairMergedItems',
  addOptions: () => ({ document: null }),
  onBeforeCreate() {
    this.options.document?.on('beforeObserverCalls', repair)
  },
  onDestroy() {
    this.options.document?.off('beforeObserverCalls', repair)
  },
})

function repair({ local, changed }: Transaction, document: Doc): void {
  if (local) return
  document.transact(() => {
    for (const shared of changed.keys())
      if (isItem(shared) && !beginsWell(shared)) shared.insert(0, [new XmlElement('paragraph')])
  })
}
