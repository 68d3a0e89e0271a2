import { mergeAttributes, Node } from '@tiptap/core'

export function formatSlashCommandLabel(label: string | null | undefined): string {
  return label?.trim() ? label : '?'
}

export const SlashCommandSchema = Node.create<{ HTMLAttributes: Record<string, string> }>({
  name: 'slashCommand',
  // Before whatever else takes the keys of an open menu.
  priority: 101,
  group: 'inline',
  inline: true,
  atom: true,
  selectable: false,

  addOptions: () => ({ HTMLAttributes: {} }),

  addAttributes() {
    return {
      id: {
        default: null,
        parseHTML: (element) => element.getAttribute('data-id'),
        renderHTML: ({ id }) => ({ 'data-id': id }),
      },
      label: {
        default: null,
        parseHTML: (element) => element.getAttribute('data-label'),
        renderHTML: ({ label }) => (label === null ? {} : { 'data-label': label }),
      },
    }
  },

  parseHTML() {
    return [{ tag: 'span[data-type="slash-command"]' }]
  },

  renderHTML({ node, HTMLAttributes }) {
    return [
      'span',
      mergeAttributes({ 'data-type': 'slash-command' }, this.options.HTMLAttributes, HTMLAttributes),
      `/${formatSlashCommandLabel(node.attrs['label'])}`,
    ]
  },

  renderText: ({ node }) => `/${formatSlashCommandLabel(node.attrs['label'])}`,
})
