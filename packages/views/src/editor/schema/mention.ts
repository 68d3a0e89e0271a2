import type { MentionAttributes } from './attributes.ts'
import { createChip } from './chip.ts'
import { fromAttribute } from './from-attribute.ts'

const bare = new Set(['issue', 'project', 'doc'])

/** Returns "@" for people, agents and squads, and "" for things such as issues. */
export const mentionSign = (type: string): string => (bare.has(type) ? '' : '@')

/** Returns a mention as plain text, like its chip shows it. */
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
