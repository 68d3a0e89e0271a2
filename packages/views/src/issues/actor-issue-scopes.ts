/**
 * The tabs on the page of a member or agent: issues that are assigned to them, and issues that they have created. The texts are in
 * `actor_issues.scope`.
 */
export const SCOPE_VALUES = ['assigned', 'created'] as const
