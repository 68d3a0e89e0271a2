const hidden = '[hidden]'
// "headers" and "env" contain whatever a person entered for a tool or an agent, so each of their values may be a
// secret.
const secretKey =
  /token|secret|passw|passphrase|api_?key|private_?key|credential|authorization|cookie|signature|(^|_)(headers|env|env_vars|environment_variables)$/i

/** A copy that can be logged: values under secret keys are replaced, and URLs lose their secret parameters. */
export function maskSecrets(value: unknown): unknown {
  if (typeof value === 'string') return maskQuery(value)
  if (typeof value !== 'object' || value === null) return value
  if (Array.isArray(value)) return value.map(maskSecrets)
  return Object.fromEntries(
    Object.entries(value).map(([key, held]) => [
      key,
      secretKey.test(key) && couldBeSecret(held) ? hidden : maskSecrets(held),
    ]),
  )
}

/** Token counts and flags such as "has_secret" reveal nothing and help with debugging. */
const couldBeSecret = (held: unknown) => typeof held === 'string' || (typeof held === 'object' && held !== null)

/** Masks secret parameters in the query of a URL or path. */
export const maskQuery = (address: string): string =>
  address.replace(/([?&])([^=&#\s]+)=([^&#\s]+)/g, (whole, lead: string, key: string) =>
    secretKey.test(key) ? `${lead}${key}=${hidden}` : whole,
  )
