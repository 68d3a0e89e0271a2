/*
 * Tests the checks on git refs, commit ids and GitHub branch addresses. Besides fixed examples,
 * generated branch names are judged by both the validator and the installed git, so the tests need
 * git on the path.
 */
import { execFileSync } from 'node:child_process'
import { expect, it } from 'vitest'
import { looksLikeCommitSha, splitGithubUrlRef, validateGitRef } from './git-refs.ts'

const judge = (ref: string) => {
  const check = validateGitRef(ref)
  return check.ok ? 'ok' : check.reason
}

// Some refs break two rules and pin the order of the checks: the 257 characters with a space count
// as too long, and "a..b c" fails for its space before its dots are looked at.
it.each([
  ['ok', ['', '   ', 'main', ' main ', 'release/2026-09', 'v1.2.3', 'ветка/分支', 'a'.repeat(255), 'x@y', 'un.locked']],
  ['too_long', ['a'.repeat(256), `a ${'a'.repeat(255)}`]],
  ['invalid_characters', ['a b', 'a\tb', 'a~1', 'a^', 'a:b', 'a?', 'a*', 'a[b', 'a\\b', 'a\u007Fb', 'a..b c']],
  ['invalid_format', ['a..b', 'a@{1}', '@', '/a', 'a/', 'a//b', '.a', 'a.', 'a.lock', 'a/.b', 'a.lock/b']],
])('judges as %s: %j', (verdict, refs) => {
  for (const ref of refs) expect([ref, judge(ref)]).toEqual([ref, verdict])
})

it('agrees with git', () => {
  const parts = ['a', 'b', '.', '..', '/', '@', '{', '.lock', '~', ' ', '\\', '-', 'ü', '*', '[']
  // A fixed seed makes every run test the same names. The first step gives 7 * 48271 = 337897, and
  // 337897 % 15 = 7 picks ".lock". Products stay far below the largest safe integer, so the
  // sequence is exact.
  let seed = 7
  const pick = () => parts[(seed = (seed * 48_271) % 2_147_483_647) % parts.length]!
  const names = Array.from({ length: 150 }, () => `${pick()}${pick()}${pick()}${pick()}`)
  const accepts = (name: string) => {
    try {
      // Git exits with an error for a malformed name, which makes this call throw. No shell is
      // involved, so characters such as "*" and "\" reach git unchanged.
      execFileSync('git', ['check-ref-format', `refs/heads/${name}`], { stdio: 'ignore' })
      return true
    } catch {
      return false
    }
  }
  // Excludes names that only git handles differently: it allows a branch called "@", and never receives surrounding
  // spaces.
  const compared = [...new Set(names)].filter((name) => name === name.trim() && name !== '@')
  // Comparing the accepted names instead of two counts makes a failure show which names differ.
  expect(compared.filter((name) => validateGitRef(name).ok)).toEqual(compared.filter(accepts))
})

it('knows a full commit id', () => {
  const ids = [` ${'a1'.repeat(20)} `, 'AF'.repeat(32), 'a'.repeat(39), 'a'.repeat(41), 'g'.repeat(40)]
  expect(ids.map(looksLikeCommitSha)).toEqual([true, true, false, false, false])
})

const site = 'https://github.com/acme/site'
// Where no valid branch results, the whole trimmed address comes back without a ref. "%20main" is
// such a case, as it decodes to a name with a leading space.
it.each([
  [`${site}.git/tree/release/2026-09/`, site, 'release/2026-09'],
  [` ${site}/tree/feature%2Flogin?tab=readme#top `, site, 'feature/login'],
  ['HTTP://www.GitHub.com/acme/site/tree/main', 'HTTP://www.GitHub.com/acme/site', 'main'],
  [`${site}/tree/50%`, `${site}/tree/50%`, undefined],
  [`${site}/tree/a..b`, `${site}/tree/a..b`, undefined],
  [`${site}/tree/%20main`, `${site}/tree/%20main`, undefined],
  [`${site}/tree///`, `${site}/tree///`, undefined],
  [`${site}/blob/main/README.md`, `${site}/blob/main/README.md`, undefined],
  [
    'https://github.com.evil.example/acme/site/tree/main',
    'https://github.com.evil.example/acme/site/tree/main',
    undefined,
  ],
  ['git@github.com:acme/site.git', 'git@github.com:acme/site.git', undefined],
])('splits %s', (input, url, ref) => {
  expect(splitGithubUrlRef(input)).toEqual(ref === undefined ? { url } : { url, ref })
})
