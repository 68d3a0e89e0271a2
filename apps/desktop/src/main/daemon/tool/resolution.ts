import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { isRecord } from '@quorvel/core/lib/is-record.ts'
import type { RunProgram } from '../../run-program.ts'

const versionTimeLimit = 5000

export const binaryName = (platform: NodeJS.Platform): string => (platform === 'win32' ? 'quorvel.exe' : 'quorvel')

export interface ToolSources {
  platform: NodeJS.Platform
  run: RunProgram
  /** The tool that is shipped with the application. */
  bundledCliPath: string
  /** The tool that the application installed for the current user. */
  managedCliPath: string
  ensureManagedCli: (options: { forceInstall: boolean }) => Promise<string>
  /** Resolves with PATH once the login shell has printed it. */
  searchPath: () => Promise<string>
  isQuitting: () => boolean
}

export interface CommandLineTool {
  /** The path of a working tool, or undefined. Concurrent callers share one search. */
  resolveCliBinary: () => Promise<string | undefined>
  getCliBinaryVersion: () => Promise<string | undefined>
  readonly cachedCliBinary: string | undefined
  forget: () => void
}

interface FoundTool {
  path: string
  version: string
}

/** Finds the command-line tool. The shipped one comes first, so that application and daemon have matching versions. */
export function createToolResolution(sources: ToolSources): CommandLineTool {
  const { platform, bundledCliPath, managedCliPath } = sources
  /** Undefined until a search has finished; null if it found nothing. */
  let cached: FoundTool | null | undefined
  let cliResolvePromise: Promise<FoundTool | null> | undefined

  async function probe(path: string, label: string): Promise<FoundTool | undefined> {
    const version = await probeCliBinary(sources.run, path, label)
    return version === undefined ? undefined : { path, version }
  }

  async function installFresh(): Promise<FoundTool | undefined> {
    try {
      const path = await sources.ensureManagedCli({ forceInstall: existsSync(managedCliPath) })
      const found = await probe(path, 'managed')
      if (!found) console.warn(`[daemon] managed CLI at ${path} failed validation after install`)
      return found
    } catch (error) {
      console.warn('[daemon] CLI auto-install failed, falling back to PATH:', error)
      return undefined
    }
  }

  async function search(): Promise<FoundTool | null> {
    const bundled = existsSync(bundledCliPath) ? await probe(bundledCliPath, 'bundled') : undefined
    if (bundled) {
      console.log(`[daemon] using bundled CLI at ${bundledCliPath}`)
      return bundled
    }
    const managed = existsSync(managedCliPath) ? await probe(managedCliPath, 'managed') : undefined
    const installed = managed ?? (await installFresh())
    if (installed) return installed
    const onPath = findCliOnPath(await sources.searchPath(), platform)
    return (onPath && (await probe(onPath, 'path'))) || null
  }

  const find = (): Promise<FoundTool | null> => {
    if (sources.isQuitting()) return Promise.resolve(cached ?? null)
    if (cached !== undefined) return Promise.resolve(cached)
    if (cliResolvePromise) return cliResolvePromise
    const running = search()
      .then((found) => {
        // Skipped if another search was started meanwhile.
        if (cliResolvePromise === running) cached = found
        return found
      })
      .finally(() => {
        if (cliResolvePromise === running) cliResolvePromise = undefined
      })
    cliResolvePromise = running
    return running
  }

  return {
    resolveCliBinary: async () => (await find())?.path,
    getCliBinaryVersion: async () => (await find())?.version,
    get cachedCliBinary() {
      return cached?.path
    },
    forget() {
      cached = undefined
      cliResolvePromise = undefined
    },
  }
}

/** Returns the version that the program prints, or undefined if it prints none and is therefore not our tool. */
export async function probeCliBinary(run: RunProgram, path: string, label: string): Promise<string | undefined> {
  try {
    const answer: unknown = JSON.parse(
      await run(path, ['version', '--output', 'json'], { timeLimit: versionTimeLimit }),
    )
    const version = isRecord(answer) ? answer['version'] : undefined
    if (typeof version === 'string' && version) return version
    console.warn(`[daemon] ignoring ${label} CLI at ${path}: version output was missing or invalid`)
  } catch (error) {
    console.warn(`[daemon] ignoring ${label} CLI at ${path}:`, error)
  }
  return undefined
}

export function findCliOnPath(searchPath: string, platform: NodeJS.Platform): string | undefined {
  const folders = searchPath.split(platform === 'win32' ? ';' : ':').filter(Boolean)
  if (platform === 'darwin') folders.push('/opt/homebrew/bin', '/usr/local/bin')
  return folders.map((folder) => join(folder, binaryName(platform))).find((path) => existsSync(path))
}
