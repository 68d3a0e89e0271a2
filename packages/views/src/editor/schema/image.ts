import { Image } from '@tiptap/extension-image'
import { uploadingAttributes } from './uploading-attributes.ts'

export const ImageSchema = Image.extend({
  addAttributes() {
    return { ...this.parent?.(), ...uploadingAttributes }
  },
  // Includes images that are embedded as `data:`. They are uploaded when they are pasted.
  parseHTML: () => [{ tag: 'img[src]' }],
})
