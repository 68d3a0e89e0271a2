/*
 * Decides which server the application talks to. A development run takes its settings from the
 * environment alone; otherwise a JSON file in the home folder is read, and the defaults apply if
 * it doesn't exist. Other failures to read or parse come back as a result with `ok: false`, so
 * callers check the result and need no `catch`.
 */
import { messageOf } from '@quorvel/core/lib/message-of.ts'
import { readFile } from 'node:fs/promises'
import { homedir } from 'node:os'
import { join } from 'node:path'
import type { RuntimeConfig, RuntimeConfigResult } from '@quorvel/core/desktop/bridge.ts'
import { type DevServerSettings, parseRuntimeConfig, runtimeConfigFromDevEnv } from '../shared/runtime-config.ts'

/** The hosted service that new installations connect to. Release builds set its host. */
const hostedServer = import.meta.env['VITE_HOSTED_SERVER'] || 'quorvel.example'

export const DEFAULT_RUNTIME_CONFIG: Readonly<RuntimeConfig> = Object.freeze({
  schemaVersion: 1,
  apiUrl: `https://${hostedServer}/quorvel`,
  wsUrl: `wss://${hostedServer}/quorvel/ws`,
  appUrl: `https://${hostedServer}/quorvel`,
})

export const desktopConfigPath = (): string => join(homedir(), '.quorvel', 'desktop.json')

export interface RuntimeConfigOptions {
  isDev: boolean
  env: DevServerSettings
  configPath?: string
}

/** Reads the server's address. An invalid file resolves with an error, which the page shows. */
export async function loadRuntimeConfig(options: RuntimeConfigOptions): Promise<RuntimeConfigResult> {
  if (options.isDev) return attempt(() => runtimeConfigFromDevEnv(options.env))

  const path = options.configPath ?? desktopConfigPath()
  try {
    const raw = await readFile(path, 'utf8')
    // `attempt` catches what the parser throws, so the `catch` below sees only errors of reading
    // the file.
    return attempt(() => parseRuntimeConfig(raw), `Invalid ${path}: `)
  } catch (error) {
    // Returns a copy, because the shared default is frozen.
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return { ok: true, config: { ...DEFAULT_RUNTIME_CONFIG } }
    return failed(error, `Invalid ${path}: `)
  }
}

/**
 * Takes a function and not a value, so that an error is thrown inside the `try`.
 */
function attempt(read: () => RuntimeConfig, prefix = ''): RuntimeConfigResult {
  try {
    return { ok: true, config: read() }
  } catch (error) {
    return failed(error, prefix)
  }
}

const failed = (error: unknown, prefix: string): RuntimeConfigResult => ({
  ok: false,
  error: { message: prefix + messageOf(error) },
})
