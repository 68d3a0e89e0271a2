const hidden = '[hidden]'
// "headers" and "env" hold whatever a person entered for a tool or an agent, so their every value may be a key to something.
const secretKey =
  /token|secret|passw|passphrase|api_?key|private_?key|credential|authorization|cookie|signature|(^|_)(headers|env|env_vars|environment_variables)$/i

/** A copy that may be logged: values under keys that name a secret are replaced, addresses lose their secret parameters. */
export function maskSecrets(value: unknown): unknown {
  if (typeof value === 'string') return maskQuery(value)
  if (typeof value !== 'object' || value === null) return value
  if (Array.isArray(value)) return value.map(maskSecrets)
  return Object.fromEntries(
    Object.entries(value).map(([key, held]) => [
      key,
      secretKey.test(key) && mayTell(held) ? hidden : maskSecrets(held),
    ]),
  )
}

/** Counts of tokens and flags such as "has_secret" tell nothing and help to find the fault. */
const mayTell = (held: unknown) => typeof held === 'string' || (typeof held === 'object' && held !== null)

/** The same for the query of an address or a path. */
export const maskQuery = (address: string): string =>
  address.replace(/([?&])([^=&#\s]+)=([^&#\s]+)/g, (whole, lead: string, key: string) =>
    secretKey.test(key) ? `${lead}${key}=${hidden}` : whole,
  )
