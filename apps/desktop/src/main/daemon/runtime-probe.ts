/*
 * Counts this machine's agent runtimes by provider, from one of two sources. A running daemon
 * supplies its own list of agents; in any other state the command line tool is run and its JSON
 * output is parsed. Both paths end in the same counting function: a summary from the tool is
 * expanded to one entry for each runtime and counted again, which also checks it. A failed run or
 * invalid output yields a result with only the error mark.
 */
import { profileArgs } from '@quorvel/core/daemon/profile-rules.ts'
import type { RuntimeProbe } from '@quorvel/core/desktop/bridge.ts'
import { isRecord } from '@quorvel/core/lib/is-record.ts'
import type { DaemonManager } from './daemon-manager.ts'
import { fetchHealth } from './status.ts'

const timeLimit = 15_000
const outputLimit = 65_536
/**
 * Applies to each provider and limits how many array entries the parser creates for one number in
 * the output.
 */
const mostOfOneProvider = 1000
const providerName = /^[a-z\d][a-z\d_-]{0,63}$/

const failed: RuntimeProbe = { probeResult: 'error' }

/** Builds the result of a successful probe. `providers` must contain one entry for each runtime. */
export function successfulRuntimeProbe(providers: readonly unknown[], isRunning: boolean): RuntimeProbe {
  const names = providers.flatMap((provider) => {
    const name = typeof provider === 'string' ? provider.trim().toLowerCase() : ''
    // Unusable entries are dropped silently, so `runtimeCount` can be lower than the number of
    // entries passed in. The parser relies on this difference.
    return providerName.test(name) ? [name] : []
  })
  const counts = new Map<string, number>()
  for (const name of names) counts.set(name, (counts.get(name) ?? 0) + 1)
  return {
    probeResult: 'success',
    runtimeCount: names.length,
    providerSummary: Object.fromEntries(counts),
    onlineCount: isRunning ? names.length : 0,
    offlineCount: isRunning ? 0 : names.length,
  }
}

/** Parses the tool's output. A single invalid number makes the whole result a failure. */
export function parseRuntimeProbe(output: string): RuntimeProbe {
  let probe: unknown
  try {
    probe = JSON.parse(output)
  } catch {
    return failed
  }
  if (!isRecord(probe) || probe['probe_result'] !== 'success') return failed
  const { runtime_count: total, provider_summary: summary } = probe
  if (typeof total !== 'number' || !isRecord(summary)) return failed
  const providers: string[] = []
  for (const [name, count] of Object.entries(summary)) {
    // `Number.isInteger` is false for anything but a number, so the casts after it hold.
    if (!Number.isInteger(count) || (count as number) < 0 || (count as number) > mostOfOneProvider) return failed
    providers.push(...Array<string>(count as number).fill(name))
  }
  // Parsed runtimes count as offline, because `probeLocalRuntimes` takes this path only when the
  // daemon isn't running.
  const result = successfulRuntimeProbe(providers, false)
  // Catches wrong totals and invalid names alike: `{ 'my agent!': 2 }` with a total of 2 is
  // counted as 0 and fails.
  return result.probeResult === 'success' && result.runtimeCount === total ? result : failed
}

/** Counts the agent programs installed on this machine. Works while the daemon is stopped. */
export async function probeLocalRuntimes(manager: DaemonManager): Promise<RuntimeProbe> {
  const status = await fetchHealth(manager)
  if (status.state === 'running') return successfulRuntimeProbe(status.agents ?? [], true)
  const { surroundings } = manager
  const tool = await surroundings.tool.resolveCliBinary()
  const profile = manager.ensureActiveProfile()
  if (!tool || !profile) return failed
  try {
    const args = ['daemon', 'probe-runtimes', ...profileArgs(profile.name)]
    const env = await surroundings.spawnEnvironment()
    return parseRuntimeProbe(await surroundings.run(tool, args, { env, timeLimit, outputLimit }))
  } catch {
    return failed
  }
}
