export type GitRefCheck = { ok: true } | { ok: false; reason: 'too_long' | 'invalid_characters' | 'invalid_format' }

const MAX_REF_LENGTH = 255

/** Control characters, the space and what git keeps for itself. */
// oxlint-disable-next-line no-control-regex
const forbiddenCharacters = /[\u0000-\u0020\u007F~^:?*[\\]/
const forbiddenForms = [/\.\./, /@\{/, /^@$/, /^\/|\/$|\/\//, /^\.|\.$/, /(^|\/)\./, /\.lock(\/|$)/]

/**
 * Whether a typed branch, tag or commit id has the form of one, by the same rules as on the server. An empty one stands for the
 * repository's default branch. Whether it exists shows when a run checks it out.
 */
export function validateGitRef(ref: string): GitRefCheck {
  const value = ref.trim()
  if (value.length > MAX_REF_LENGTH) return { ok: false, reason: 'too_long' }
  if (forbiddenCharacters.test(value)) return { ok: false, reason: 'invalid_characters' }
  if (forbiddenForms.some((form) => form.test(value))) return { ok: false, reason: 'invalid_format' }
  return { ok: true }
}

/** Only a full commit id can be told from a branch or a tag without asking the repository. */
export const looksLikeCommitSha = (value: string): boolean => /^([\da-f]{40}|[\da-f]{64})$/i.test(value.trim())

export interface GithubUrlRefSplit {
  url: string
  /** Absent when the address names none. */
  ref?: string
}

const browseAddress =
  /^(https?:\/\/(?:www\.)?github\.com\/[^/?#\s]+\/[^/?#\s]+?)(?:\.git)?\/tree\/([^?#]+)(?:[?#].*)?$/is

/**
 * Takes the address of a repository's page at a branch apart. All that follows "/tree/" is the branch: where it ends and a folder begins
 * can't be told from the address.
 */
export function splitGithubUrlRef(input: string): GithubUrlRefSplit {
  const address = input.trim()
  const [, url, path] = browseAddress.exec(address) ?? []
  const ref = path && decoded(path.replace(/\/+$/, ''))
  if (!url || !ref || ref !== ref.trim() || !validateGitRef(ref).ok) return { url: address }
  return { url, ref }
}

function decoded(text: string): string | undefined {
  try {
    return decodeURIComponent(text)
  } catch {
    return undefined
  }
}
