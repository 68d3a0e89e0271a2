import { Node } from '@tiptap/core'
import { uploadingAttributes } from './uploading-attributes.ts'

export const FileCardSchema = Node.create({
  name: 'fileCard',
  group: 'block',
  atom: true,

  addAttributes() {
    return {
      href: {
        default: '',
        parseHTML: (element) => element.getAttribute('data-href') ?? '',
        rendered: false,
      },
      filename: {
        default: '',
        parseHTML: (element) => element.getAttribute('data-filename') ?? '',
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
