import type { Editor, Range } from '@tiptap/core'
import { uploadInOrder } from '../upload/upload-nodes.ts'
import type { UploadHandler } from '../upload/upload-result.ts'
import { applyTextBlock, becomeCode } from './apply-text-block.ts'
import type { BlockKind } from './block-kinds.ts'
import { LIST_ITEM_TYPES } from './block-target.ts'
import { pickFiles } from './pick-files.ts'

export interface InsertBlockOptions {
  /** If omitted, images and files can't be inserted. */
  upload?: UploadHandler
  pick?: typeof pickFiles
}

/** Replaces the "/" and the text after it by a block. */
export async function insertBlock(
  editor: Editor,
  range: Range,
  kind: BlockKind,
  { upload, pick = pickFiles }: InsertBlockOptions = {},
): Promise<void> {
  const around = editor.state.doc.resolve(range.from).node(-1)
  const isEmptyItem = LIST_ITEM_TYPES.has(around.type.name) && around.textContent.length === range.to - range.from
  const chain = editor.chain().focus().deleteRange(range)
  /** Turns an empty list item into a normal paragraph, so that the table or divider isn't inserted into the list. */
  const leaveEmptyItem = () => (isEmptyItem ? chain.clearNodes() : chain)
  switch (kind) {
    case 'mermaid':
      becomeCode(chain.clearNodes(), 'mermaid').run()
      return
    case 'table':
      leaveEmptyItem().insertTable({ rows: 3, cols: 3, withHeaderRow: true }).run()
      return
    case 'divider':
      leaveEmptyItem().setHorizontalRule().run()
      return
    case 'image':
    case 'file':
      chain.run()
      if (upload) {
        const files = await pick(kind === 'image' ? 'image/*' : undefined)
        if (!editor.isDestroyed) await uploadInOrder(editor, files, upload)
      }
      return
    default:
      applyTextBlock(chain, kind).run()
  }
}
