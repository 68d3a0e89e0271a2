import type { MentionAttributes } from './attributes.ts'
import { createChip } from './chip.ts'
import { fromAttribute } from './from-attribute.ts'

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
      parseHTML: fromAttribute('data-mention-id', 'data-id'),
      renderHTML: ({ id }) => ({ 'data-mention-id': id }),
    },
    type: {
      default: 'member',
      parseHTML: fromAttribute('data-mention-type'),
      renderHTML: ({ type }) => ({ 'data-mention-type': type ?? 'member' }),
    },
  },
  textOf: mentionText,
})
