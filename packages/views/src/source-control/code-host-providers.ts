/** Code hosts that a team can run itself, in the order in which they are offered. */
export const CODE_HOST_PROVIDERS = [
  { value: 'forgejo', label: 'Forgejo' },
  { value: 'gitea', label: 'Gitea' },
  { value: 'gitlab', label: 'GitLab' },
] as const

/** A newer server may know others. */
export const codeHostLabel = (provider: string): string =>
  CODE_HOST_PROVIDERS.find(({ value }) => value === provider)?.label ?? provider
