import { CodeBlock } from '@tiptap/extension-code-block'

export const CodeBlockSchema = CodeBlock.extend({
  addAttributes() {
    return {
      ...this.parent?.(),
      meta: {
        default: null,
        parseHTML: (element) => element.getAttribute('data-meta'),
        renderHTML: ({ meta }) => (meta ? { 'data-meta': meta } : {}),
      },
    }
  },
})
