/*
 * Checks how names become addresses and addresses become issue prefixes, and that derived
 * addresses satisfy the rule for valid ones.
 */
import { isReservedSlug } from '@quorvel/core/paths/reserved-slugs.ts'
import { expect, it } from 'vitest'
import { issuePrefix, nameToWorkspaceSlug, normalizePrefix, WORKSPACE_SLUG_REGEX } from './slug.ts'

it.each([
  { name: 'Larkfield Field Service', slug: 'larkfield-field-service', prefix: 'LFS' },
  { name: '  Éclair & Söhne! ', slug: 'eclair-sohne', prefix: 'ES' },
  { name: 'Ærø Straße Łódź', slug: 'aero-strasse-lodz', prefix: 'ASL' },
  { name: 'Larkfield', slug: 'larkfield', prefix: 'LAR' },
  { name: '42 Things', slug: '42-things', prefix: 'THI' },
  { name: 'Vega 7k2', slug: 'vega-7k2', prefix: 'VEG' },
  { name: '2026', slug: '2026', prefix: 'WS' },
  { name: 'ひばり', slug: '', prefix: '' },
])('gives "$name" the address "$slug" and the prefix "$prefix"', ({ name, slug, prefix }) => {
  // The prefix is derived from the expected address, so a wrong address doesn't also change the
  // prefix result.
  expect([nameToWorkspaceSlug(name), issuePrefix(slug)]).toEqual([slug, prefix])
})

it('gives no address that the desktop refuses', () => {
  // The address would have 64 characters. Cutting it to 63 leaves a hyphen at the end, which must
  // go too.
  expect(nameToWorkspaceSlug('a'.repeat(62) + ' b')).toMatch(WORKSPACE_SLUG_REGEX)
  expect(
    ['', '-a', 'a-', 'a--b', 'A', 'a_b', 'a'.repeat(64)].filter((slug) => WORKSPACE_SLUG_REGEX.test(slug)),
  ).toEqual([])
  expect(isReservedSlug('docs')).toBe(true)
  // The hyphen and the leading 1 go first, and only then is the rest cut to ten characters.
  expect(normalizePrefix('1a-b2cdefghijklm')).toBe('AB2CDEFGHI')
})
