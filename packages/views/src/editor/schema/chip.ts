import { mergeAttributes, Node, type Attribute } from '@tiptap/core'
import { fromAttribute } from './from-attribute.ts'

interface ChipKind {
  name: string
  /** The value of `data-type` in HTML, which distinguishes the kinds of chips. */
  dataType: string
  /** Attributes in addition to the label. Includes `id` if it isn't stored as `data-id`. */
  attributes?: Record<string, Partial<Attribute>>
  textOf: (attributes: Record<string, unknown>) => string
}

/** Creates an inline node that refers to something by its name. It can only be inserted and deleted as a whole. */
export const createChip = ({ name, dataType, attributes, textOf }: ChipKind) =>
  Node.create<{ HTMLAttributes: Record<string, string> }>({
    name,
    // Must handle keys before the other extensions, such as those of open menus.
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
