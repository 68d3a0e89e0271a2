/*
 * Checks the counting of runtimes, the parsing of the tool's output and the log tail, the last one
 * against a real file in a temporary folder.
 */
import { appendFileSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, it, vi } from 'vitest'
import { LogTail } from './log-tail.ts'
import { parseRuntimeProbe, successfulRuntimeProbe } from './runtime-probe.ts'

it('counts the runtimes of each provider', () => {
  // "Claude " is trimmed and lowercased into "claude". The name with a space and the number 7 are
  // dropped, so three of the five entries count.
  expect(successfulRuntimeProbe(['claude', 'Claude ', 'codex', 'not one!', 7], true)).toEqual({
    probeResult: 'success',
    runtimeCount: 3,
    providerSummary: { claude: 2, codex: 1 },
    onlineCount: 3,
    offlineCount: 0,
  })
})

it.each([
  [{ runtime_count: 2, provider_summary: { codex: 2 } }, 'success'],
  [{ runtime_count: 3, provider_summary: { codex: 2 } }, 'error'],
  [{ runtime_count: 2, provider_summary: { 'my agent!': 2 } }, 'error'],
  [{ runtime_count: 1001, provider_summary: { codex: 1001 } }, 'error'],
  [{ runtime_count: 2.5, provider_summary: { codex: 2.5 } }, 'error'],
  [{ runtime_count: 0, provider_summary: [] }, 'error'],
  [{ probe_result: 'error', runtime_count: 0, provider_summary: {} }, 'error'],
])('takes %j as a %s', (probe, result) => {
  // The row is spread last, so its own `probe_result` replaces the valid one, as the last row
  // does.
  expect(parseRuntimeProbe(JSON.stringify({ probe_result: 'success', ...probe })).probeResult).toBe(result)
})

it('follows a log line by line, in its order, also after it was emptied', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'quorvel-log-'))
  const path = join(folder, 'daemon.log')
  writeFileSync(path, 'one\n\ntwo\n')
  const heard: string[] = []
  const tail = new LogTail(() => path)
  await tail.startLogTail({ isGone: () => false, send: (line) => void heard.push(line) })
  // Lines already in the file have arrived once the start resolves, without the empty one.
  expect(heard).toEqual(['one', 'two'])
  appendFileSync(path, 'three\nfour\n')
  await vi.waitFor(() => expect(heard.slice(2)).toEqual(['three', 'four']))
  // This truncates the file from 20 bytes to 4, so a tail that kept its old position would miss
  // the new line.
  writeFileSync(path, 'new\n')
  await vi.waitFor(() => expect(heard.at(-1)).toBe('new'))
  // Stops following before the folder disappears.
  tail.stopLogTail()
  rmSync(folder, { recursive: true })
})
