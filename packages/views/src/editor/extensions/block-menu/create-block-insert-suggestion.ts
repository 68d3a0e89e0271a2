import { PluginKey } from '@tiptap/pm/state'
import { cellAround } from '@tiptap/pm/tables'
import type { LiveRef } from '../options.ts'
import { createCaretMenu, type CaretMenu } from '../popup/create-caret-menu.ts'
import type { UploadHandler } from '../upload/upload-result.ts'
import { BlockInsertList } from './block-insert-list.tsx'
import { BLOCK_MENU_ITEMS } from './block-kinds.ts'
import { insertBlock } from './insert-block.ts'

/** The "/" menu for inserting blocks. Offers images and files only if the host accepts uploads. */
export const createBlockInsertSuggestion = (uploadRef: LiveRef<UploadHandler | undefined>): CaretMenu =>
  createCaretMenu({
    char: '/',
    pluginKey: new PluginKey('blockInsertSuggestion'),
    // Table cells can't contain blocks.
    canOpenAt: (doc, position) => !cellAround(doc.resolve(position)),
    items: () => BLOCK_MENU_ITEMS.filter(({ needsUpload }) => !needsUpload || uploadRef.current),
    command: ({ editor, range, props: { kind } }) => {
      const upload = uploadRef.current
      void insertBlock(editor, range, kind, upload && { upload })
    },
    component: BlockInsertList,
    getProps: ({ items, query, command }) => ({ items, query, command }),
    placement: 'bottom-start',
  })
