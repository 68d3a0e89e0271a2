import { createWriteStream, existsSync } from 'node:fs'
import { chmod, copyFile, mkdir, mkdtemp, rename, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import type { RunProgram } from '../../run-program.ts'
import { DEFAULT_RUNTIME_CONFIG } from '../../runtime-config.ts'
import { sha256OfFile } from '../../sha256-of-file.ts'
import { binaryName } from './resolution.ts'

/** The address from which releases of the command line tool are downloaded. */
const CLI_DOWNLOAD_BASE = `${DEFAULT_RUNTIME_CONFIG.apiUrl}/downloads/cli`
const RELEASE_ARCHIVE_PREFIX = 'quorvel-cli-'

export interface InstallSurroundings {
  platform: NodeJS.Platform
  arch: string
  request: (address: string) => Promise<Response>
  run: RunProgram
  managedCliPath: string
  downloadBase?: string
}

interface ArchiveDescriptor {
  os: 'darwin' | 'linux' | 'windows'
  arch: 'amd64' | 'arm64'
  ext: 'zip' | 'tar.gz'
}

const systems: Partial<Record<string, ArchiveDescriptor['os']>> = { darwin: 'darwin', linux: 'linux', win32: 'windows' }
const processors: Partial<Record<string, ArchiveDescriptor['arch']>> = { x64: 'amd64', arm64: 'arm64' }

export function platformArchiveDescriptor(platform: string, arch: string): ArchiveDescriptor {
  const [os, processor] = [systems[platform], processors[arch]]
  if (!os || !processor) throw new Error(`unsupported platform for CLI auto-install: ${platform}/${arch}`)
  return { os, arch: processor, ext: os === 'windows' ? 'zip' : 'tar.gz' }
}

/** Picks this platform's archive by its name. If several match, the release is faulty and none is used. */
export function selectPlatformReleaseAssetName(
  assetNames: readonly string[],
  platform: string = process.platform,
  processor: string = process.arch,
): string {
  const { os, arch, ext } = platformArchiveDescriptor(platform, processor)
  const suffix = `-${os}-${arch}.${ext}`
  const plainNames = assetNames.filter((name) => !/[\\/]/.test(name))
  const matches = plainNames.filter((name) => name.startsWith(RELEASE_ARCHIVE_PREFIX) && name.endsWith(suffix))
  if (matches.length > 1)
    throw new Error(`multiple release assets matched current platform ${suffix}: ${matches.join(', ')}`)
  const [found = plainNames.find((name) => name === `quorvel_${os}_${arch}.${ext}`)] = matches
  if (!found) throw new Error(`no release asset found for current platform: ${suffix}`)
  return found
}

/** Returns the digests by file name. Lines in any other format are skipped. */
export function parseChecksums(text: string): Map<string, string> {
  const digests = new Map<string, string>()
  for (const line of text.split('\n')) {
    const [, digest, name] = /^([\da-f]{64})\s+\*?(\S+)$/i.exec(line.trim()) ?? []
    if (digest && name) digests.set(name, digest.toLowerCase())
  }
  return digests
}

/** Installs the tool for the current user and verifies it with the published checksums. */
export function createToolInstall(surroundings: InstallSurroundings) {
  const { platform, arch, request, run, managedCliPath, downloadBase = CLI_DOWNLOAD_BASE } = surroundings

  async function fetchChecksums(): Promise<Map<string, string>> {
    const response = await request(`${downloadBase}/checksums.txt`)
    if (!response.ok) throw new Error(`checksums.txt fetch failed: ${response.status} ${response.statusText}`)
    return parseChecksums(await response.text())
  }

  async function downloadToFile(address: string, destination: string): Promise<void> {
    const response = await request(address)
    if (!response.ok || !response.body) throw new Error(`download failed: ${response.status} ${response.statusText}`)
    await mkdir(dirname(destination), { recursive: true })
    await pipeline(response.body as unknown as AsyncIterable<Uint8Array>, createWriteStream(destination))
  }

  async function verifyChecksum(archivePath: string, assetName: string, expected: string): Promise<void> {
    const actual = await sha256OfFile(archivePath)
    if (actual !== expected.toLowerCase())
      throw new Error(`checksum mismatch for ${assetName}: expected ${expected.toLowerCase()}, got ${actual}`)
  }

  const extractArchive = (archivePath: string, destination: string) =>
    run('tar', ['-xf', archivePath, '-C', destination])

  async function installFresh(): Promise<string> {
    const digests = await fetchChecksums()
    const asset = selectPlatformReleaseAssetName([...digests.keys()], platform, arch)
    const expected = digests.get(asset)
    if (!expected) throw new Error(`no checksum for ${asset} in checksums.txt — refusing to install unverified binary`)
    // The folder has a random name and is accessible only to the current user. Otherwise another user of the machine
    // could replace the program after the archive was verified.
    const work = await mkdtemp(join(tmpdir(), RELEASE_ARCHIVE_PREFIX))
    try {
      const archive = join(work, asset)
      const address = `${downloadBase}/${asset}`
      console.log(`[cli-bootstrap] downloading ${address}`)
      await downloadToFile(address, archive)
      console.log(`[cli-bootstrap] verifying ${asset} against checksums.txt`)
      await verifyChecksum(archive, asset, expected)
      console.log(`[cli-bootstrap] extracting ${asset}`)
      await extractArchive(archive, work)
      const executable = join(work, binaryName(platform))
      if (!existsSync(executable))
        throw new Error(`archive ${asset} did not contain ${binaryName(platform)} at its root`)
      await mkdir(dirname(managedCliPath), { recursive: true })
      await moveIntoPlace(executable, managedCliPath)
      await chmod(managedCliPath, 0o755)
      if (platform === 'darwin')
        await run('codesign', ['-s', '-', '--force', managedCliPath]).catch((error: unknown) =>
          console.warn('[cli-bootstrap] ad-hoc codesign failed:', error),
        )
      console.log(`[cli-bootstrap] installed CLI at ${managedCliPath}`)
      return managedCliPath
    } finally {
      await rm(work, { recursive: true, force: true }).catch(() => {})
    }
  }

  let installing: Promise<string> | undefined
  return {
    /** A search that was restarted can call this while the previous install still runs. Both share one install. */
    ensureManagedCli: async ({ forceInstall = false } = {}): Promise<string> => {
      if (existsSync(managedCliPath) && !forceInstall) return managedCliPath
      installing ??= installFresh().finally(() => (installing = undefined))
      return installing
    },
  }
}

/** The temporary folder may be on another disk, where a rename isn't atomic. So the file is first copied next to the target. */
async function moveIntoPlace(source: string, target: string): Promise<void> {
  const draft = `${target}.tmp`
  await copyFile(source, draft)
  await rename(draft, target)
}
