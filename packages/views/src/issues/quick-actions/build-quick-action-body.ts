import type { QuickAction } from '@quorvel/core/api/endpoints/catalog.ts'
import { escapeMarkdownLabel } from '@quorvel/ui/markdown/escapes.ts'

/** An action as the draft of a comment, for people who want to edit it first. Null when its target can't be addressed. */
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
