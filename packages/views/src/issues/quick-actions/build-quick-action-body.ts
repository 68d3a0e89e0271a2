import type { QuickAction } from '@quorvel/core/api/endpoints/catalog.ts'
import { escapeMarkdownLabel } from '@quorvel/ui/markdown/escapes.ts'

/**
 * Returns a quick action as the text of a comment, so that the user can edit it before sending. Returns null if the action's agent or squad
 * can't be mentioned.
 */
export function buildQuickActionBody({
  target_missing,
  assignee_type,
  assignee_id,
  target_name,
  prompt,
}: Pick<QuickAction, 'target_missing' | 'assignee_type' | 'assignee_id' | 'target_name' | 'prompt'>): string | null {
  if (target_missing) return null
  if (!assignee_type) return prompt
  if ((assignee_type !== 'agent' && assignee_type !== 'squad') || !assignee_id || !target_name) return null
  return `[@${escapeMarkdownLabel(target_name)}](mention://${assignee_type}/${assignee_id})\n\n${prompt}`
}
