/*
 * Adds to Tiptap's code block an attribute that HTML holds as `data-meta` and that is omitted when
 * empty.
 */
import { CodeBlock } from '@tiptap/extension-code-block'
import { fromAttribute } from './from-attribute.ts'

export const CodeBlockSchema = CodeBlock.extend({
  addAttributes() {
    return {
      ...this.parent?.(),
      meta: {
        default: null,
        parseHTML: fromAttribute('data-meta'),
        renderHTML: ({ meta }) => (meta ? { 'data-meta': meta } : {}),
      },
    }
  },
})
