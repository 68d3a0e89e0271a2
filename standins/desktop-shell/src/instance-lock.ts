import { createHash } from 'node:crypto'
import { readFileSync, rmSync, writeFileSync } from 'node:fs'
import { connect, createServer, type Server } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

export interface Launch {
  argv: string[]
  folder: string
  data: unknown
}

/**
 * One application for each user-data folder. The first start listens on a socket named after the folder, which the system frees
 * when the process ends, however it ends; later starts hand their arguments over through it.
 */
export class InstanceLock {
  readonly isHeld: boolean
  readonly #address: string
  readonly #server: Server

  constructor(folder: string, onLaunch: (launch: Launch) => void) {
    this.#address = lockAddress(folder, process.platform)
    const isFile = this.#address.startsWith(tmpdir())
    if (isFile) removeStaleSocket(this.#address)

    this.#server = createServer((socket) => {
      const parts: Buffer[] = []
      socket.on('data', (part) => parts.push(part))
      socket.on('end', () => onLaunch(JSON.parse(Buffer.concat(parts).toString()) as Launch))
      socket.on('error', () => {})
    })
    this.#server.on('error', () => {})
    this.#server.listen(this.#address)
    // Known at once: the address is bound before listen returns.
    this.isHeld = this.#server.listening
    this.#server.unref()
    if (this.isHeld && isFile) writeFileSync(`${this.#address}.pid`, String(process.pid))
  }

  /** Resolves when the running application has it, or has gone. */
  handOver(launch: Launch): Promise<void> {
    return new Promise((resolve) => {
      const socket = connect(this.#address)
      socket.once('close', () => resolve())
      socket.on('error', () => {})
      socket.resume()
      socket.end(JSON.stringify(launch))
    })
  }

  release(): void {
    this.#server.close()
  }
}

/** Only macOS has sockets in the file system; the names of the others are freed with the process. */
export function lockAddress(folder: string, platform: NodeJS.Platform): string {
  const name = `desktop-shell-${createHash('sha256').update(folder).digest('hex').slice(0, 24)}`
  if (platform === 'linux') return `\0${name}`
  return platform === 'win32' ? `\\\\.\\pipe\\${name}` : join(tmpdir(), name)
}

/** Where sockets are files, a killed process leaves its own behind. */
function removeStaleSocket(address: string): void {
  try {
    process.kill(Number(readFileSync(`${address}.pid`, 'utf8')), 0)
  } catch {
    rmSync(address, { force: true })
  }
}
