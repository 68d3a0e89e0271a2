import type { Attribute } from '@tiptap/core'

/** Excluded from HTML, so that a node which is copied while it uploads doesn't look like an upload after pasting. */
export const uploadingAttributes: Record<'uploading' | 'uploadId', Partial<Attribute>> = {
  uploading: { default: false, rendered: false },
  uploadId: { default: null, rendered: false },
}
