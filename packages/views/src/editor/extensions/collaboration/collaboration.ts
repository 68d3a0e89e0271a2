import type { Extensions } from '@tiptap/core'
import { Collaboration } from '@tiptap/extension-collaboration'
import { COLLAB_FIELD } from '../../schema/codec.ts'
import type { EditorCollaboration } from '../options.ts'

// placeholder: carets of the others, and the selection kept while their changes arrive
export function createCollaborationExtensions({ document }: EditorCollaboration): Extensions {
  return [Collaboration.configure({ document, field: COLLAB_FIELD })]
}
