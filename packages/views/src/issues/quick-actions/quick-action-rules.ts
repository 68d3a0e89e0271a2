import type { QuickAction } from '@quorvel/core/api/endpoints/catalog.ts'

const STALE_AFTER_MS = 90 * 86_400_000

export interface QuickActionFormState {
  name: string
  description: string
  visibility: string
  assigneeType: string
  /** Empty for an action that asks for its agent when it runs. */
  assigneeId: string
  prompt: string
}

/** Private, since not everybody may offer an action to all. */
const EMPTY_FORM: QuickActionFormState = {
  name: '',
  description: '',
  visibility: 'private',
  assigneeType: '',
  assigneeId: '',
  prompt: '',
}

export const toFormState = (action: QuickAction | undefined): QuickActionFormState =>
  action
    ? {
        name: action.name,
        description: action.description ?? '',
        visibility: action.visibility,
        assigneeType: action.assignee_type,
        assigneeId: action.assignee_id,
        prompt: action.prompt,
      }
    : EMPTY_FORM

export const quickActionInput = ({ name, description, prompt, visibility, ...form }: QuickActionFormState) => ({
  name,
  description,
  prompt,
  visibility,
  assignee_type: form.assigneeId ? form.assigneeType : '',
  assignee_id: form.assigneeId,
})

/** A placeholder as other tools fill them in, like `{{issue.title}}`. Here nothing would replace it. */
export const findQuickActionTemplateToken = (prompt: string): string | undefined => /\{\{[^{}\n]*\}\}/.exec(prompt)?.[0]

/** Nobody has used it, and it was not changed for a long time. */
export const isStale = ({ use_count, updated_at, status }: QuickAction, now = Date.now()): boolean =>
  status === 'active' && use_count === 0 && now - Date.parse(updated_at) > STALE_AFTER_MS

/** Active ones first, then by use, then by name. */
export function sortQuickActions(actions: readonly QuickAction[]): QuickAction[] {
  const rank = ({ status }: QuickAction) => (status === 'active' ? 0 : 1)
  return actions.toSorted(
    (one, other) => rank(one) - rank(other) || other.use_count - one.use_count || one.name.localeCompare(other.name),
  )
}
