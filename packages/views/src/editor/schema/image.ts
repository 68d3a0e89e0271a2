import { Image } from '@tiptap/extension-image'
import { uploadingAttributes } from './uploading-attributes.ts'

export const ImageSchema = Image.extend({
  addAttributes() {
    return { ...this.parent?.(), ...uploadingAttributes }
  },
})
