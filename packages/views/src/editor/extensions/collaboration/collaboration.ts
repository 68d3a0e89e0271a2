import type { Extensions } from '@tiptap/core'
import { Collaboration } from '@tiptap/extension-collaboration'
import { CollaborationCaret } from '@tiptap/extension-collaboration-caret'
import { COLLAB_FIELD } from '../../schema/codec.ts'
import type { EditorCollaboration } from '../options.ts'
import { coalesceAwarenessChanges } from './coalesce-awareness-changes.ts'
import { CollaborationSelectionSync } from './collaboration-selection-sync.ts'
import { renderCaret } from './render-caret.ts'
import { RepairMergedText } from './repair-merged-text.ts'

/** Undoing the making of such a block leaves it standing while it holds words of others. */
const protectedNodes = new Set([
  'paragraph',
  'heading',
  'codeBlock',
  'blockquote',
  'bulletList',
  'orderedList',
  'listItem',
  'taskList',
  'taskItem',
  'table',
  'tableRow',
  'tableHeader',
  'tableCell',
])

/** A text that several people write at once, each with a caret of their own. */
export function createCollaborationExtensions({ document, provider, user }: EditorCollaboration): Extensions {
  const { awareness } = provider
  return [
    Collaboration.configure({ document, field: COLLAB_FIELD, yUndoOptions: { protectedNodes } }),
    CollaborationSelectionSync.configure({ document }),
    RepairMergedText.configure({ document }),
    ...(awareness
      ? [
          CollaborationCaret.configure({
            provider: { awareness: coalesceAwarenessChanges(awareness) },
            user,
            render: renderCaret,
          }),
        ]
      : []),
  ]
}
