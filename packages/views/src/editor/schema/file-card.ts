import { Node } from '@tiptap/core'
import { uploadingAttributes } from './uploading-attributes.ts'
import { fromAttribute } from './from-attribute.ts'

export const FileCardSchema = Node.create({
  name: 'fileCard',
  group: 'block',
  atom: true,

  addAttributes() {
    return {
      href: {
        default: '',
        parseHTML: fromAttribute('data-href'),
        rendered: false,
      },
      filename: {
        default: '',
        parseHTML: fromAttribute('data-filename'),
        rendered: false,
      },
      fileSize: { default: 0, rendered: false },
      ...uploadingAttributes,
    }
  },

  parseHTML() {
    return [{ tag: 'div[data-type="fileCard"]' }]
  },

  renderHTML({ node }) {
    const { href, filename } = node.attrs
    return ['div', { 'data-type': 'fileCard', 'data-href': href, 'data-filename': filename }]
  },
})
