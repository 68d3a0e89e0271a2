/*
 * Checks small, separate rules about runtimes, mostly as tables of inputs and expected results:
 * version comparison, machine capabilities, API conflicts, labels, prices, run limits and
 * connection states. Most cases are plain function calls. The price test works on a shared store
 * instead, and so removes the price it has set.
 */
import { expect, it } from 'vitest'
import { ApiError } from '../api/api-error.ts'
import { parseActiveAgentsConflict } from './active-agents-conflict.ts'
import { checkCliVersion, isNewerRelease, sameReleaseVersion } from './cli-version.ts'
import { isCloudRuntimeNodePending } from './cloud-nodes.ts'
import { getCustomPricing, useCustomPricingStore } from './custom-pricing-store.ts'
import { runtimeAdvertisesLocalWorktree } from './local-worktree.ts'
import { qoderStatus } from './qoder-queries.ts'
import { parseRuntimeConcurrencyDraft } from './runtime-access.ts'
import { runtimeDisplayLabel } from './runtime-labels.ts'
import { parseRuntimeProfileBoundConflict } from './runtime-mutations.ts'

// Version parts compare as numbers, so 1.10.0 is above 1.4.0. A prerelease of the minimum itself
// is too old, but one of 1.4.1 is already past it. The `git describe` form with a commit count
// passes although its tag, 0.9.0, is below the minimum.
it.each([
  [undefined, 'missing'],
  ['unknown', 'missing'],
  [' v1.4.0 ', 'ok'],
  ['1.10.0', 'ok'],
  ['1.3.99', 'too_old'],
  ['1.4.0-rc.1', 'too_old'],
  ['1.4.1-rc.1', 'ok'],
  ['v0.9.0-12-gabc1234-dirty', 'ok'],
])('the tool %j is %s for 1.4.0', (detected, state) =>
  expect(checkCliVersion(detected, '1.4.0')).toEqual({ state, current: detected?.trim() ?? '', min: '1.4.0' }),
)

// A longer prerelease follows its own prefix, numbers come before words, and numeric parts compare
// by value, so `beta.2` precedes `beta.11`.
it.each([
  ['1.0.0-alpha', '1.0.0-alpha.1'],
  ['1.0.0-alpha.1', '1.0.0-alpha.beta'],
  ['1.0.0-beta.2', '1.0.0-beta.11'],
  ['1.0.0-rc.1', '1.0.0'],
])('%s comes before %s', (older, newer) => {
  // Checking both directions catches a comparison that gives the same answer whatever the order.
  expect([checkCliVersion(older, newer).state, checkCliVersion(newer, older).state]).toEqual(['too_old', 'ok'])
})

// A build made after tag 1.9.2 isn't told that 1.9.3 is newer, and a candidate that can't be read
// as a version gives false instead of an error.
it.each([
  ['v1.10.0', '1.9.3', true],
  ['1.9.3', 'v1.9.3', false],
  ['1.9.3', '1.9.3-rc.2', true],
  ['1.9.3', 'v1.9.2-14-gabc1234', false],
  ['latest', '1.0.0', false],
])('the release %s is newer than %s: %s', (candidate, current, isNewer) =>
  expect(isNewerRelease(candidate, current)).toBe(isNewer),
)
it('reads a release with and without its "v", and takes no unpublished build for one', () => {
  expect(sameReleaseVersion('v1.2.0', '1.2.0')).toBe(true)
  // Even two identical strings don't match here, because neither names a release.
  expect(sameReleaseVersion('v1.2.0-3-gabc1234', 'v1.2.0-3-gabc1234')).toBe(false)
})

const able = { capabilities: ['local-worktree-v1'] }
// The runtime seen last decides for its machine, wherever it stands in the list. In the last row
// `capabilities` is a string equal to the wanted entry; a bare `includes` would accept it, so the
// list type has to be checked.
it.each([
  ['the newest says so', [{ last_seen_at: '2026-01-02', metadata: able }, { last_seen_at: '2026-01-01' }], true],
  ['only an old one says so', [{ last_seen_at: '2026-01-01', metadata: able }, { last_seen_at: '2026-01-02' }], false],
  ['of two equals the first says so', [{ metadata: able }, {}], true],
  ['another machine says so', [{ daemon_id: 'other', metadata: able }], false],
  ['what it says makes no sense', [{ metadata: { capabilities: 'local-worktree-v1' } }], false],
])('working copies when %s', (_when, runtimes, expected) => {
  // The default id precedes the spread, so a row can name another machine.
  const ofMachine = runtimes.map((runtime) => ({ daemon_id: 'm', ...runtime }))
  expect(runtimeAdvertisesLocalWorktree(ofMachine, 'm')).toBe(expected)
})

// A blank `message` gives way to `error`, and a body that is no object to the error's own message.
// Anything but a 409 from the API isn't this conflict.
it.each([
  [new ApiError('Conflict', 409, '', { message: ' ', error: 'Two runtimes use it' }), 'Two runtimes use it'],
  [new ApiError('Conflict', 409, '', 'text'), 'Conflict'],
  [new ApiError('Gone', 404, '', { message: 'x' }), undefined],
  [new Error('offline'), undefined],
])('a profile that is still in use: %s', (error, message) =>
  expect(parseRuntimeProfileBoundConflict(error)?.message).toBe(message),
)

// The custom name replaces the part in parentheses. With nothing in front of them it stands alone,
// and a blank one changes nothing.
it.each([
  ['Claude (mac-7)', 'Studio', 'Claude (Studio)'],
  ['Claude (mac-7)', ' ', 'Claude (mac-7)'],
  ['(mac-7)', 'Studio', 'Studio'],
])('the runtime %j on %j is shown as %j', (name, custom_name, label) =>
  expect(runtimeDisplayLabel({ name, custom_name })).toBe(label),
)

it('a hosted machine is on its way whatever the case of its status', () =>
  expect(['Starting', 'running'].map(isCloudRuntimeNodePending)).toEqual([true, false]))

it('a price belongs to its model until it is removed', () => {
  const price = { input: 1, output: 2, cacheRead: 0, cacheWrite: 0 }
  const { setCustomPricing, removeCustomPricing } = useCustomPricingStore.getState()
  setCustomPricing('m', price)
  // Plain objects inherit `constructor`, so a lookup that doesn't check for own keys would return
  // a function here.
  expect([getCustomPricing('m'), getCustomPricing('constructor')]).toEqual([price, undefined])
  const before = useCustomPricingStore.getState()
  removeCustomPricing('other')
  // `toBe` compares identity: removing an unknown model must not create a new state object.
  expect(useCustomPricingStore.getState()).toBe(before)
  removeCustomPricing('m')
  expect(getCustomPricing('m')).toBeUndefined()
})

it('reads which agents stand in the way of a deletion, and leaves out those without a name', () => {
  // The second entry lacks a name and the third is null. Both are dropped without spoiling the
  // valid one.
  const body = { code: 'runtime_has_active_agents', active_agents: [{ id: 'a', name: 'Ada' }, { id: 'b' }, null] }
  expect(parseActiveAgentsConflict(new ApiError('Conflict', 409, '', body))).toEqual({
    code: 'runtime_has_active_agents',
    activeAgents: [{ id: 'a', name: 'Ada' }],
  })
  // The code and the status must both fit; the same body under a 403 is no conflict either.
  expect(parseActiveAgentsConflict(new ApiError('Conflict', 409, '', { ...body, code: 'other' }))).toBeNull()
  expect(parseActiveAgentsConflict(new ApiError('Forbidden', 403, '', body))).toBeNull()
})

// Null stands for a blank draft and undefined for an invalid one, so the two must stay distinct.
// `1e1` is refused although `Number` would read it as 10.
it.each([
  [' ', null],
  [' 50 ', 50],
  ['51', undefined],
  ['0', undefined],
  ['1.5', undefined],
  ['1e1', undefined],
])('the limit of runs %j is read as %s', (draft, cap) => expect(parseRuntimeConcurrencyDraft(draft)).toBe(cap))

// `configured` is checked before `enabled`, and both before `status`: the second row is `stopped`
// despite its error.
it.each([
  [{ configured: false, enabled: true, status: 'online' }, 'not_configured'],
  [{ configured: true, enabled: false, status: 'error' }, 'stopped'],
  [{ configured: true, enabled: true, status: 'error' }, 'error'],
  [{ configured: true, enabled: true, status: 'warming-up' }, 'starting'],
])('the hosted agents with %o are %s', (connection, status) => expect(qoderStatus(connection)).toBe(status))
