import type { DaemonStatus, FreezeBreadcrumb, RuntimeProbe } from '@quorvel/core/desktop/bridge.ts'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createUsageReport, daemonSignal, onDaemonStatus, type UsageReportDependencies } from './client-usage.ts'
import { buildFreezeEventProps, flushFreezeBreadcrumb } from './freeze-breadcrumb.ts'
import { resolveSurface } from './route-reporter.ts'

beforeEach(() => void vi.useFakeTimers({ now: Date.UTC(2026, 10, 3, 12) }))
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const note: FreezeBreadcrumb = {
  ownerId: '1',
  kind: 'render-process-gone',
  ts: 5,
  version: '1.2.3',
  context: {
    desktopRoute: { surface: 'tab', path: '/:slug/issues', reportedAt: 'today' },
    details: { reason: 'oom', exitCode: 0 },
    secret: 'stays here',
  },
}

it('reports exactly what a crash note may tell, and reads broken ones', () => {
  const common = { breadcrumb_ts: 5, crashed_version: '1.2.3' }
  expect(buildFreezeEventProps(note)).toEqual({
    ...common,
    source: 'render-process-gone',
    path: '/:slug/issues',
    surface: 'tab',
    crash_reason: 'oom',
    crash_exit_code: 0,
  })
  const broken = { ...note, kind: 'unresponsive', context: { desktopRoute: 'x', details: null } } as never
  expect(buildFreezeEventProps(broken)).toEqual({ ...common, source: 'main-unresponsive' })
})

it('has a note deleted only after its report has had time to leave', () => {
  const desktop = { getLastFreeze: () => note, ackFreeze: vi.fn<(ts: number) => void>() }
  let onCaptured = () => {}
  const capture = vi.fn<Parameters<typeof flushFreezeBreadcrumb>[1]>((_name, _properties, options) => {
    onCaptured = options?.onCaptured ?? onCaptured
  })
  const stop = flushFreezeBreadcrumb(desktop, capture)
  expect(capture.mock.calls[0]?.[0]).toBe('client_crash')
  vi.advanceTimersByTime(60_000)
  expect(desktop.ackFreeze).not.toHaveBeenCalled() // the event has not been sent yet
  onCaptured()
  vi.advanceTimersByTime(9999)
  expect(desktop.ackFreeze).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1)
  expect(desktop.ackFreeze.mock.calls).toEqual([[5]])

  flushFreezeBreadcrumb(desktop, capture)()
  stop()
  onCaptured()
  vi.advanceTimersByTime(60_000)
  expect(desktop.ackFreeze).toHaveBeenCalledTimes(1)
})

function machine() {
  const stored = new Map<string, string>()
  const state = { userId: 'ann' as string | undefined, probe: probeOf({ one: 1, two: 2 }) }
  const probeRuntimes = vi.fn<() => Promise<RuntimeProbe>>(async () => state.probe)
  const send = vi.fn<UsageReportDependencies['send']>(async () => {})
  const report = createUsageReport({
    daemon: { setTargetApiUrl: async () => {}, probeRuntimes },
    apiUrl: 'http://server.test',
    getUserId: () => state.userId,
    getInstallId: () => 'install',
    send,
    storage: { getItem: (key) => stored.get(key) ?? null, setItem: (key, value) => void stored.set(key, value) },
    now: () => new Date(),
  })
  return { state, probeRuntimes, send, report }
}

const probeOf = (providerSummary: Record<string, number>): RuntimeProbe => ({
  probeResult: 'success',
  runtimeCount: 3,
  providerSummary,
  onlineCount: 3,
  offlineCount: 0,
})

it('reports a state of this machine once a day', async () => {
  const { state, send, report } = machine()
  await report()
  state.probe = probeOf({ two: 2, one: 1 })
  await report()
  expect(send).toHaveBeenCalledTimes(1)
  state.probe = { probeResult: 'error' }
  await report()
  expect(send.mock.lastCall).toEqual([{ install_id: 'install', runtime: { probe_result: 'error' } }])
  vi.setSystemTime(Date.UTC(2026, 10, 4))
  await report()
  expect(send).toHaveBeenCalledTimes(3)
})

it('reports again after a failure, never for a person who left, and runs one at a time', async () => {
  const { state, probeRuntimes, send, report } = machine()
  send.mockRejectedValueOnce(new Error('no network'))
  await report()
  await report()
  expect(send).toHaveBeenCalledTimes(2)

  state.userId = 'bob'
  probeRuntimes.mockImplementationOnce(async () => {
    state.userId = 'cleo'
    void report()
    void report()
    return state.probe
  })
  probeRuntimes.mockClear()
  await report()
  expect([probeRuntimes.mock.calls.length, send.mock.calls.length]).toEqual([2, 3])
})

it('hears only settled states of the daemon', () => {
  expect(daemonSignal({ state: 'running', agents: ['b', 'a'] })).toBe('running:a,b')
  expect(daemonSignal({ state: 'starting' })).toBeUndefined()
})

it.each<{ states: DaemonStatus['state'][]; calls: boolean[] }>([
  { states: ['running', 'running', 'stopped'], calls: [false, true] },
  { states: ['starting', 'running'], calls: [true] },
])('reports $states of the daemon, with $calls for changes', ({ states, calls }) => {
  let push = (_status: DaemonStatus) => {}
  const onStatusChange = (callback: typeof push) => void (push = callback)
  vi.stubGlobal('window', { daemonAPI: { onStatusChange } })
  const callback = vi.fn<(isChange: boolean) => void>()
  onDaemonStatus(callback)
  for (const state of states) push({ state })
  expect(callback.mock.calls.flat()).toEqual(calls)
})

it.each([
  { isSignedIn: false, overlay: null, url: '/acme/issues/QRV-1', is: 'login /login' },
  {
    isSignedIn: true,
    overlay: { type: 'invitations', invitationId: 'i1' } as const,
    url: '/acme/inbox',
    is: 'overlay /invite/:id',
  },
  { isSignedIn: true, overlay: null, url: '/acme/issues/QRV-1?view=2', is: 'tab /:slug/issues/:id' },
  { isSignedIn: true, overlay: null, url: undefined, is: 'tab /' },
])('names the screen "$is" without anybody’s names', ({ isSignedIn, overlay, url, is }) => {
  const { surface, path } = resolveSurface(isSignedIn, overlay, 'acme', url)
  expect(`${surface} ${path}`).toBe(is)
})
