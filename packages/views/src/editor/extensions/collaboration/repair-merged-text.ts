import { Extension } from '@tiptap/core'
import { UndoManager, XmlText, type Doc, type Transaction } from 'yjs'
import { COLLAB_FIELD } from '../../schema/codec.ts'
import { repairSharedText } from '../../schema/repair-shared-text.ts'

/** Mends what changes of several people made of a text before the binding reads it: when it is opened, and as they arrive. */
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
  // Undoing merges too: what this person did goes, and what others did since then stays.
  const isMerge = !local || origin instanceof UndoManager
  if (isMerge && ![...changed.keys()].every((shared) => shared instanceof XmlText)) repair(document)
}
