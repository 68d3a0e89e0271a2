/** The issues that a member or an agent has been given, and those that they created. Texts: `actor_issues.scope`. */
export const SCOPE_VALUES = ['assigned', 'created'] as const
