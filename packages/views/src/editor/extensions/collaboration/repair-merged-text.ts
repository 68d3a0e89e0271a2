import { Extension } from '@tiptap/core'
import { UndoManager, XmlText, type Doc, type Transaction } from 'yjs'
import { COLLAB_FIELD } from '../../schema/codec.ts'
import { repairSharedText } from '../../schema/repair-shared-text.ts'

/**
 * Repairs invalid content that results from merging several users' changes. Runs before the editor reads it, on
 * opening and on each change.
 */
export const RepairMergedText = Extension.create<{ document: Doc | null }>({
  name: 'repairMergedText',
  addOptions: () => ({ document: null }),
  onBeforeCreate() {
    const { document } = this.options
    if (!document) return
    repair(document)
    document.on('beforeObserverCalls', repairMerged)
  },
  onDestroy() {
    this.options.document?.off('beforeObserverCalls', repairMerged)
  },
})

const repair = (document: Doc) => document.transact(() => repairSharedText(document.getXmlFragment(COLLAB_FIELD)))

function repairMerged({ local, origin, changed }: Transaction, document: Doc): void {
  // Undo also merges, because it removes this user's changes and keeps later ones by others.
  const isMerge = !local || origin instanceof UndoManager
  if (isMerge && ![...changed.keys()].every((shared) => shared instanceof XmlText)) repair(document)
}
