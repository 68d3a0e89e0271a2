import type { QuickAction, QuickActionInput } from '@quorvel/core/api/endpoints/catalog.ts'

const STALE_AFTER_MS = 90 * 86_400_000

export interface QuickActionFormState {
  name: string
  description: string
  visibility: string
  /** Null if the user chooses the agent when running the action. */
  target: { type: string; id: string } | null
  prompt: string
}

/** The initial values. New actions are private, because only some users may create public ones. */
const EMPTY_FORM: QuickActionFormState = {
  name: '',
  description: '',
  visibility: 'private',
  target: null,
  prompt: '',
}

export const toFormState = (action: QuickAction | undefined): QuickActionFormState =>
  action
    ? {
        name: action.name,
        description: action.description ?? '',
        visibility: action.visibility,
        target: action.assignee_id ? { type: action.assignee_type, id: action.assignee_id } : null,
        prompt: action.prompt,
      }
    : EMPTY_FORM

/** Converts the given fields of the form to the request's fields. */
export const quickActionInput = ({ target, ...fields }: Partial<QuickActionFormState>): QuickActionInput => ({
  ...fields,
  ...(target !== undefined && { assignee_type: target?.type ?? '', assignee_id: target?.id ?? '' }),
})

/**
 * Returns the first template placeholder in the prompt, such as `{{issue.title}}`. Placeholders aren't supported, so
 * the form warns about them.
 */
export const findQuickActionTemplateToken = (prompt: string): string | undefined => /\{\{[^{}\n]*\}\}/.exec(prompt)?.[0]

/** Whether an active quick action has never been used and hasn't been changed for a long time. */
export const isStale = ({ use_count, updated_at, status }: QuickAction, now = Date.now()): boolean =>
  status === 'active' && use_count === 0 && now - Date.parse(updated_at) > STALE_AFTER_MS

/** Sorts active quick actions first, then by number of uses, then by name. */
export function sortQuickActions(actions: readonly QuickAction[]): QuickAction[] {
  const rank = ({ status }: QuickAction) => (status === 'active' ? 0 : 1)
  return actions.toSorted(
    (one, other) => rank(one) - rank(other) || other.use_count - one.use_count || one.name.localeCompare(other.name),
  )
}
