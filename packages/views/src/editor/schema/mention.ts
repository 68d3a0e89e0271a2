import type { MentionAttributes } from './attributes.ts'
import { createChip } from './chip.ts'

const bare = new Set(['issue', 'project', 'doc'])

/** "@" stands before the names of those who can be called, not before things. */
export const mentionSign = (type: string): string => (bare.has(type) ? '' : '@')

/** A mention as plain text, as its chip shows it. */
export function mentionText({ id, label, type }: Partial<MentionAttributes>): string {
  return mentionSign(type ?? 'member') + (label || id || '')
}

export const MentionSchema = createChip({
  name: 'mention',
  dataType: 'mention',
  attributes: {
    id: {
      default: null,
      parseHTML: (element) => element.getAttribute('data-mention-id') ?? element.getAttribute('data-id'),
      renderHTML: ({ id }) => ({ 'data-mention-id': id }),
    },
    type: {
      default: 'member',
      parseHTML: (element) => element.getAttribute('data-mention-type') ?? 'member',
      renderHTML: ({ type }) => ({ 'data-mention-type': type ?? 'member' }),
    },
  },
  textOf: mentionText,
})
