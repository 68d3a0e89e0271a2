import { Extension } from '@tiptap/core'
import { UndoManager, XmlText, type Doc, type Transaction } from 'yjs'
import { COLLAB_FIELD } from '../../schema/codec.ts'
import { repairSharedText } from '../../schema/repair-shared-text.ts'
import { keepTypedText } from './keep-typed-text.ts'

/**
 * Repairs invalid content that results from merging several users' changes. Runs before the editor reads it, on
 * opening and on each change.
 */
export const RepairMergedText = Extension.create<{ document: Doc | null }, { stop: () => void }>({
  name: 'repairMergedText',
  addOptions: () => ({ document: null }),
  addStorage: () => ({ stop: () => {} }),
  onBeforeCreate() {
    const { document } = this.options
    if (!document) return
    const { schema } = this.editor
    const text = document.getXmlFragment(COLLAB_FIELD)
    const repair = (changed: readonly unknown[]) =>
      document.transact(() => changed.forEach((shared) => repairSharedText(shared, schema)))
    const repairMerged = (transaction: Transaction) => {
      const { local, origin, changed } = transaction
      // Undo also merges, because it removes this user's changes and keeps later ones by others.
      if (local && !(origin instanceof UndoManager)) return
      const types = [...changed.keys()]
      const isOnlyText = types.every((shared) => shared instanceof XmlText)
      // If only text has changed, no line was moved.
      if (!local && !isOnlyText) document.transact(() => keepTypedText(transaction, text))
      repair(isOnlyText ? types : [text])
    }
    repair([text])
    document.on('beforeObserverCalls', repairMerged)
    this.storage.stop = () => document.off('beforeObserverCalls', repairMerged)
  },
  onDestroy() {
    this.storage.stop()
  },
})
