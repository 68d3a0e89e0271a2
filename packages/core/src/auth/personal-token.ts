/** The prefix of personal access tokens. Any other token belongs to a session. */
export const PERSONAL_TOKEN_PREFIX = 'qvp_'
