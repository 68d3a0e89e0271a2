/** The value of `scope` that opens "My issues" with the issues of the user's own agents. */
export const MY_AGENTS_SCOPE = 'agents'

export const isMyAgentsSearch = (search: URLSearchParams): boolean => search.get('scope') === MY_AGENTS_SCOPE
