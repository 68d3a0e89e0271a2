/*
 * Tests the recovery policy, a single recovery attempt, the quit handler and the preparation for
 * an installer. All four take their surroundings as arguments, so no daemon, window or process is
 * involved. The policy runs on a clock that the test moves by hand, and the others get a table of
 * cases in which each row replaces only the steps that matter to it.
 */
import { expect, it, vi } from 'vitest'
import type { DaemonState } from '@quorvel/core/desktop/bridge.ts'
import { type RecoveryAttempt, runDaemonRecoveryAttempt } from './recovery.ts'
import { DaemonRecoveryPolicy, RECOVERY_BACKOFF_MS, type RecoveryObservation } from './recovery-policy.ts'
import { createDaemonQuitHandler, type DaemonQuitSteps } from './quit-guard.ts'
import { type InstallSteps, prepareDaemonForInstall } from './update-install.ts'

/**
 * Wraps a policy in a simulated clock. Each `see` is one poll, five seconds after the last, of a
 * daemon that is wanted and free to be started unless `more` says otherwise.
 */
function watch() {
  const policy = new DaemonRecoveryPolicy()
  let now = 0
  const see = (state: DaemonState, more: Partial<RecoveryObservation> = {}) => {
    now += 5000
    const observation = { desiredRunning: true, externalDaemonObserved: false, lifecycleBusy: false, state, now }
    return policy.observe({ ...observation, ...more })
  }
  return {
    policy,
    see,
    now: () => now,
    wait: (time: number) => (now += time),
    // Returns the decision of the last poll only.
    seeStopped: (times: number) => Array.from({ length: times }, () => see('stopped')).at(-1),
  }
}

it('recovers after three stopped polls in a row, and never what nobody wants or may touch', () => {
  const { see, seeStopped } = watch()
  // 'starting' breaks the series, so the two stopped polls after it count as one and two, and only
  // the next makes three.
  expect([see('stopped'), see('stopped'), see('starting'), see('stopped'), see('stopped')]).toEqual(
    Array(5).fill('none'),
  )
  expect(see('stopped')).toBe('confirm')
  for (const held of [{ desiredRunning: false }, { externalDaemonObserved: true }, { lifecycleBusy: true }]) {
    // Two polls bring the count to the brink, so the third would give 'confirm' if the daemon
    // weren't held. The held poll also clears the count for the next round.
    seeStopped(2)
    expect(see('stopped', held)).toBe('none')
  }
})

it('waits longer after each attempt, pauses after five, and starts afresh once the daemon runs steadily', () => {
  const { policy, see, seeStopped, now, wait } = watch()
  for (let attempt = 0; attempt < 5; attempt += 1) {
    // Waits for the longest delay each time, so that the backoff never hides a decision. A round
    // takes 75 seconds, which puts the attempts at 75, 150, 225, 300 and 375 seconds.
    wait(RECOVERY_BACKOFF_MS.at(-1) ?? 0)
    expect(seeStopped(3)).toBe('confirm')
    policy.recordRecoveryAttempt(now())
  }
  // It is now 390 seconds, and the next attempt is due at 435.
  expect(seeStopped(3)).toBe('none') // still within the delay
  wait(60_000)
  // At 465 seconds the delay is over, but all five attempts still lie within the ten minutes.
  expect(seeStopped(3)).toBe('pause')
  expect([policy.isPaused, see('stopped')]).toEqual([true, 'pause'])
  // The loop polls 13 times, because the first running poll only starts the clock and the last
  // comes 60 seconds after it.
  for (let at = 0; at <= 60_000; at += 5000) see('running')
  expect(policy.isPaused).toBe(false)
})

it.each<{ when: string; change: Partial<RecoveryAttempt>; outcome: string; started: number; stopped?: number }>([
  { when: 'the daemon is gone', change: {}, outcome: 'started', started: 1 },
  { when: 'it answers after all', change: { confirmAlive: async () => true }, outcome: 'alive', started: 0 },
  { when: 'its process may live', change: { pidConfirmedAbsent: () => false }, outcome: 'pid_deferred', started: 0 },
  {
    when: 'its process has been in doubt for long',
    change: { pidConfirmedAbsent: () => false, recordPidDeferral: () => true },
    outcome: 'started',
    started: 1,
  },
  {
    when: 'the person presses Stop meanwhile',
    change: { desiredRunning: () => false },
    outcome: 'cancelled',
    started: 1,
    stopped: 1,
  },
  {
    when: 'the server changes during the health check',
    change: { startAllowed: vi.fn(() => false).mockReturnValueOnce(true) },
    outcome: 'superseded',
    started: 0,
  },
])('one attempt ends "$outcome" when $when', async ({ change, outcome, started, stopped = 0 }) => {
  const start = vi.fn(async () => ({ success: true }))
  const stop = vi.fn(async () => {})
  // These defaults describe a daemon that is gone and may be started. The change of a row comes
  // last and overrides them.
  const result = await runDaemonRecoveryAttempt({
    startAllowed: () => true,
    confirmAlive: async () => false,
    pidConfirmedAbsent: () => true,
    recordPidDeferral: () => false,
    recordPidAbsent() {},
    onPidFallback() {},
    start,
    desiredRunning: () => true,
    stop,
    ...change,
  })
  expect(result).toEqual({ kind: outcome })
  // The counts matter as much as the outcome: a cancelled attempt has started the daemon once and
  // must have stopped it once.
  expect([start, stop].map(({ mock }) => mock.calls.length)).toEqual([started, stopped])
})

it.each<{ when: string; steps: Partial<DaemonQuitSteps>; told: string[] }>([
  {
    when: 'the daemon may go on',
    steps: { loadPrefs: () => ({ autoStart: true, autoStop: false }) },
    told: ['quit'],
  },
  { when: 'the daemon stops', steps: {}, told: ['pause', 'quit'] },
  { when: 'the person stays', steps: { stop: async () => false }, told: ['pause', 'resume true'] },
  {
    when: 'the daemon refuses and the person stays',
    steps: { stop: () => Promise.reject(new Error('no')) },
    told: ['pause', 'resume false'],
  },
  {
    when: 'the daemon refuses and the person goes',
    steps: { stop: () => Promise.reject(new Error('no')), confirmIgnore: async () => true },
    told: ['pause', 'quit'],
  },
])('a quit says $told when $when', async ({ steps, told }) => {
  // Records the steps in order, so that a missing, repeated or misplaced one fails the comparison.
  const heard: string[] = []
  const guard = createDaemonQuitHandler({
    loadPrefs: () => ({ autoStart: true, autoStop: true }),
    pause: () => void heard.push('pause'),
    resume: (restores) => void heard.push(`resume ${restores}`),
    stop: async () => true,
    confirmIgnore: async () => false,
    quit: () => void heard.push('quit'),
    ...steps,
  })
  const event = { preventDefault: vi.fn(() => {}) }
  guard(event)
  guard(event) // the user quits a second time
  await vi.waitFor(() => expect(heard).toEqual(told))
  // Both quits are held back, yet the list above shows the steps of only one.
  expect(event.preventDefault).toHaveBeenCalledTimes(2)
  // Lets the remaining promise callbacks finish before the third quit.
  await new Promise((resolve) => setImmediate(resolve))
  guard(event)
  // After 'quit' the handler lets the event pass, so the count stays at 2. If the application
  // stayed open, the event is prevented again, which makes 3.
  expect(event.preventDefault).toHaveBeenCalledTimes(told.at(-1) === 'quit' ? 2 : 3)
})

it.each<{ when: string; probe: object | undefined; steps?: Partial<InstallSteps>; answer: object; stops: number }>([
  { when: 'there is no daemon', probe: undefined, answer: { kind: 'ready' }, stops: 0 },
  { when: 'it is not ours', probe: { externallyManaged: true, activeTasks: 1 }, answer: { kind: 'ready' }, stops: 0 },
  { when: 'it is at work', probe: { activeTasks: 3 }, answer: { kind: 'busy', activeTasks: 3 }, stops: 0 },
  { when: 'it stops', probe: {}, answer: { kind: 'ready' }, stops: 1 },
  {
    when: 'its process does not end',
    probe: {},
    steps: { processExists: () => true },
    answer: { kind: 'timeout' },
    stops: 1,
  },
])('an installer hears $answer when $when', async ({ probe, steps, answer, stops }) => {
  let isStopped = false
  const stop = vi.fn(async () => void (isStopped = true))
  // An idle daemon of our own, which the row's `probe` changes where needed. The process id is
  // never looked up, since `processExists` is replaced too.
  const found = { alive: true, pid: 7, activeTasks: 0, externallyManaged: false, ...probe }
  const result = await prepareDaemonForInstall(
    {
      // Reads `isStopped` on every call, so the daemon disappears from the probe as soon as `stop`
      // has run.
      probe: async () => probe && { ...found, alive: !isStopped },
      stop,
      processExists: () => false,
      // Really waits, but only for a millisecond, so the row that runs into the limit of 30 stays
      // quick.
      sleep: () => new Promise((resolve) => setTimeout(resolve, 1)),
      ...steps,
    },
    { interruptActiveTasks: false, timeoutMs: 30 },
  )
  expect(result).toEqual(answer)
  expect(stop).toHaveBeenCalledTimes(stops)
})
