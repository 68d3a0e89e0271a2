/** Self-hosted code hosts, in display order. */
export const CODE_HOST_PROVIDERS = [
  { value: 'forgejo', label: 'Forgejo' },
  { value: 'gitea', label: 'Gitea' },
  { value: 'gitlab', label: 'GitLab' },
] as const

/** Falls back to the key, since newer servers may support other hosts. */
export const codeHostLabel = (provider: string): string =>
  CODE_HOST_PROVIDERS.find(({ value }) => value === provider)?.label ?? provider
