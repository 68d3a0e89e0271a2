import { decodeUriPart } from '../lib/decode-uri-part.ts'

export type GitRefCheck = { ok: true } | { ok: false; reason: 'too_long' | 'invalid_characters' | 'invalid_format' }

const MAX_REF_LENGTH = 255

/** Control characters, the space, and characters that git reserves. */
// oxlint-disable-next-line no-control-regex
const forbiddenCharacters = /[\u0000-\u0020\u007F~^:?*[\\]/
const forbiddenForms = [/\.\./, /@\{/, /^@$/, /^\/|\/$|\/\//, /^\.|\.$/, /(^|\/)\./, /\.lock(\/|$)/]

/**
 * Checks the form of a branch, tag or commit id by the same rules as the server. An empty one means the repository's
 * default branch. Whether it exists is only known once a run checks it out.
 */
export function validateGitRef(ref: string): GitRefCheck {
  const value = ref.trim()
  if (value.length > MAX_REF_LENGTH) return { ok: false, reason: 'too_long' }
  if (forbiddenCharacters.test(value)) return { ok: false, reason: 'invalid_characters' }
  if (forbiddenForms.some((form) => form.test(value))) return { ok: false, reason: 'invalid_format' }
  return { ok: true }
}

/**
 * Whether the text is a full commit id. Shorter ones can't be told apart from branches and tags without access to the
 * repository.
 */
export const looksLikeCommitSha = (value: string): boolean => /^([\da-f]{40}|[\da-f]{64})$/i.test(value.trim())

export interface GithubUrlRefSplit {
  url: string
  /** Absent when the address contains no branch. */
  ref?: string
}

const browseAddress =
  /^(https?:\/\/(?:www\.)?github\.com\/[^/?#\s]+\/[^/?#\s]+?)(?:\.git)?\/tree\/([^?#]+)(?:[?#].*)?$/is

/**
 * Splits the address of a branch's page on GitHub. Everything after "/tree/" counts as the branch, because the address
 * doesn't show where the branch ends and a folder begins.
 */
export function splitGithubUrlRef(input: string): GithubUrlRefSplit {
  const address = input.trim()
  const [, url, path] = browseAddress.exec(address) ?? []
  const ref = path && decodeUriPart(path.replace(/\/+$/, ''))
  if (!url || !ref || ref !== ref.trim() || !validateGitRef(ref).ok) return { url: address }
  return { url, ref }
}
