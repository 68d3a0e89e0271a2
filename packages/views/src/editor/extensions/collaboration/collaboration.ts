import type { Extensions } from '@tiptap/core'
import { CollaborationCaret } from '@tiptap/extension-collaboration-caret'
import type { EditorView } from '@tiptap/pm/view'
import { COLLAB_FIELD } from '../../schema/codec.ts'
import type { EditorCollaboration } from '../options.ts'
import { coalesceAwarenessChanges } from './coalesce-awareness-changes.ts'
import { CollaborationSelectionSync } from './collaboration-selection-sync.ts'
import { LinkAddresses } from './link-addresses.ts'
import { renderCaret } from './render-caret.ts'
import { RepairMergedText } from './repair-merged-text.ts'
import { SharedText } from './undo-steps.ts'

/** The extensions for editing a text together with others, including their carets. */
export function createCollaborationExtensions({ document, provider, user }: EditorCollaboration): Extensions {
  const { awareness } = provider
  let view: EditorView | undefined
  return [
    SharedText.configure({ document, field: COLLAB_FIELD }),
    CollaborationSelectionSync.configure({ document, onView: (created) => void (view = created) }),
    RepairMergedText.configure({ document }),
    LinkAddresses,
    ...(awareness
      ? [
          CollaborationCaret.configure({
            provider: { awareness: coalesceAwarenessChanges(awareness, () => view?.composing ?? false) },
            user,
            render: renderCaret,
          }),
        ]
      : []),
  ]
}
