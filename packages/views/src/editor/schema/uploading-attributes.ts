import type { Attribute } from '@tiptap/core'

/** Left out of HTML: what is copied while it uploads must not look like an upload where it is pasted. */
export const uploadingAttributes: Record<'uploading' | 'uploadId', Partial<Attribute>> = {
  uploading: { default: false, rendered: false },
  uploadId: { default: null, rendered: false },
}
