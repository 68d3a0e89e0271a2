import { mergeAttributes, Node, type Attribute } from '@tiptap/core'
import { fromAttribute } from './from-attribute.ts'

interface ChipKind {
  name: string
  /** Tells its element in HTML from those of other chips. */
  dataType: string
  /** Beside the label, and `id` where it isn't written as `data-id`. */
  attributes?: Record<string, Partial<Attribute>>
  textOf: (attributes: Record<string, unknown>) => string
}

/** A name in the text that stands for a thing, and is written and deleted as a whole. */
export const createChip = ({ name, dataType, attributes, textOf }: ChipKind) =>
  Node.create<{ HTMLAttributes: Record<string, string> }>({
    name,
    // Before whatever else takes the keys of an open menu.
    priority: 101,
    group: 'inline',
    inline: true,
    atom: true,
    selectable: false,

    addOptions: () => ({ HTMLAttributes: {} }),

    addAttributes: () => ({
      id: {
        default: null,
        parseHTML: fromAttribute('data-id'),
        renderHTML: ({ id }) => ({ 'data-id': id }),
      },
      label: {
        default: null,
        parseHTML: fromAttribute('data-label'),
        renderHTML: ({ label }) => (label === null ? {} : { 'data-label': label }),
      },
      ...attributes,
    }),

    parseHTML: () => [{ tag: `span[data-type="${dataType}"]` }],

    renderHTML({ node, HTMLAttributes }) {
      return [
        'span',
        mergeAttributes({ 'data-type': dataType }, this.options.HTMLAttributes, HTMLAttributes),
        textOf(node.attrs),
      ]
    },

    renderText: ({ node }) => textOf(node.attrs),
  })
