import { mergeAttributes, Node } from '@tiptap/core'
import type { MentionAttributes } from './attributes.ts'

const bare = new Set(['issue', 'project', 'doc'])

/** "@" stands before the names of those who can be called, not before things. */
export const mentionSign = (type: string): string => (bare.has(type) ? '' : '@')

/** A mention as plain text, as its chip shows it. */
export function mentionText({ id, label, type }: Partial<MentionAttributes>): string {
  return mentionSign(type ?? 'member') + (label ?? id ?? '')
}

export const MentionSchema = Node.create<{ HTMLAttributes: Record<string, string> }>({
  name: 'mention',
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
        parseHTML: (element) => element.getAttribute('data-mention-id') ?? element.getAttribute('data-id'),
        renderHTML: ({ id }) => ({ 'data-mention-id': id }),
      },
      label: {
        default: null,
        parseHTML: (element) => element.getAttribute('data-label'),
        renderHTML: ({ label }) => (label === null ? {} : { 'data-label': label }),
      },
      type: {
        default: 'member',
        parseHTML: (element) => element.getAttribute('data-mention-type') ?? 'member',
        renderHTML: ({ type }) => ({ 'data-mention-type': type ?? 'member' }),
      },
    }
  },

  parseHTML() {
    return [{ tag: 'span[data-type="mention"]' }]
  },

  renderHTML({ node, HTMLAttributes }) {
    return [
      'span',
      mergeAttributes({ 'data-type': 'mention' }, this.options.HTMLAttributes, HTMLAttributes),
      mentionText(node.attrs),
    ]
  },

  renderText: ({ node }) => mentionText(node.attrs),
})
