/*
 * Checks how repository addresses are compared and how the saved list changes on import and edit.
 * The functions under test take a list and return a result, so plain arrays stand in for the
 * workspace.
 */
import type { GitHubRepository } from '@quorvel/core/api/endpoints/source-control.ts'
import { repositoryIdentity } from '@quorvel/core/source-control/repository-identity.ts'
import { expect, it } from 'vitest'
import { importedEntries, repeatsAnotherEntry, withDraft } from './repository-edits.ts'

// The host is lowercased but the path keeps its case. Port 22 is dropped for SSH while 2222 stays
// part of the identity, and an address without a scheme or a path has none.
it.each([
  ['git@github.com:Fen/app.git', 'github.com/Fen/app'],
  ['https://GITHUB.com/Fen/app.GIT', 'github.com/Fen/app'],
  ['ssh://git@github.com:22/Fen/app', 'github.com/Fen/app'],
  ['ssh://git@github.com:2222/Fen/app', 'github.com:2222/Fen/app'],
  ['https://github.com/Fen/app/?tab=1#top', 'github.com/Fen/app'],
  ['github.com/Fen/app', undefined],
  ['https://github.com/', undefined],
  ['  ', undefined],
])('knows the repository %s as %s', (address, identity) => expect(repositoryIdentity(address)).toBe(identity))

/**
 * The first entry uses the SSH form, so it has to match the HTTPS `clone_url` of `found('app')` by
 * identity and not by text.
 */
const repos = [{ url: 'git@github.com:fen/app.git' }, { url: 'https://code.example/fen/site', description: 'Site' }]
const found = (name: string, more = {}): GitHubRepository => ({
  id: name,
  full_name: `fen/${name}`,
  clone_url: `https://github.com/fen/${name}.git`,
  private: false,
  archived: false,
  ...more,
})

it('imports each repository once, and none that is listed under another address or archived', () => {
  // Four are selected and one is left: `app` is already listed, the second `api` repeats the
  // first, and `old` is archived. The first `api` wins, with its description trimmed.
  const selected = [
    found('app'),
    found('api', { description: ' Server ' }),
    found('api'),
    found('old', { archived: true }),
  ]
  expect(importedEntries(repos, selected)).toEqual([{ url: 'https://github.com/fen/api.git', description: 'Server' }])
})

it('changes an entry in its place, adds a new one at the end, and refuses the address of another', () => {
  // Being the entry under edit, `repos[0]` doesn't count as a repeat of itself. The blank
  // description is left out of the result.
  const edited = { editing: repos[0], url: ' https://github.com/fen/app ', description: ' ' }
  expect(repeatsAnotherEntry(repos, edited)).toBe(false)
  expect(withDraft(repos, edited)).toEqual([{ url: 'https://github.com/fen/app' }, repos[1]])
  expect(repeatsAnotherEntry(repos, { ...edited, editing: undefined })).toBe(true)
  const added = { editing: undefined, url: 'https://github.com/fen/new', description: 'New' }
  expect(withDraft(repos, added).at(-1)).toEqual({ url: added.url, description: 'New' })
  // The draft's description equals the one it started from, so it counts as untouched and the
  // saved `Site` is kept; only the address changes.
  const moved = {
    editing: { ...repos[1]!, description: 'Earlier' },
    url: 'https://new.example/site',
    description: 'Earlier',
  }
  expect(withDraft(repos, moved).at(-1)).toEqual({ url: moved.url, description: 'Site' })
  // The entry being edited is gone from the list here, and an unchanged draft must not bring it
  // back.
  const unchanged = { editing: repos[1], url: repos[1]!.url, description: 'Site' }
  expect(withDraft(repos.slice(0, 1), unchanged)).toEqual(repos.slice(0, 1))
})
