/*
 * Checks which releases a server's version lets through and which of them count as unread, using
 * three made-up releases listed newest first.
 */
import type { User } from '@quorvel/core/types/user.ts'
import { expect, it } from 'vitest'
import { unreadReleases, visibleReleases, type Release } from './releases.ts'

const releases: Release[] = [
  { version: '1.10.0', date: '2026-03-02', highlights: [] },
  { version: '1.9.0', date: '2026-02-01', highlights: [] },
  { version: '1.8.0', date: '2026-01-10', highlights: [] },
]
const versions = (list: readonly Release[]) => list.map(({ version }) => version)

// Version 1.9.4 admits 1.9.0 and 1.8.0 but not 1.10.0, which also proves that parts are compared
// as numbers. A build between releases counts as unknown and hides nothing.
it.each([
  ['', 3],
  ['1.9.0', 2],
  ['v1.9.4', 2],
  ['1.10.0-3-gab12cd3', 3],
  ['unknown', 3],
  ['0.1.0', 0],
])('a server of version "%s" can have %i of the releases', (serverVersion, count) => {
  expect(visibleReleases(releases, serverVersion)).toHaveLength(count)
})

it.each([
  ['the server cannot keep the mark', undefined, '2020-01-01T00:00:00Z', []],
  ['one was seen', '1.9.0', '2020-01-01T00:00:00Z', ['1.10.0']],
  ['a newer one was seen elsewhere', '2.0.0', '2020-01-01T00:00:00Z', []],
  ['none was seen since the sign-up, whose own day does not count', null, '2026-02-01T23:30:00Z', ['1.10.0']],
  ['the mark is no version', 'latest', '2026-01-31T10:00:00Z', ['1.10.0', '1.9.0']],
  ['the day of the sign-up is unknown', null, undefined, []],
])('tells what is unread when %s', (_case, whats_new_seen_version, created_at, unread) => {
  // The cast allows a partial user with just the fields that matter here, including an undefined
  // mark.
  const user = { id: 'me', created_at, whats_new_seen_version } as User
  expect(versions(unreadReleases(releases, user))).toEqual(unread)
})
