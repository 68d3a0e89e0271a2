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
 * Allows one application per user-data folder. The first one listens on a socket named after the folder, which the
 * system releases when the process ends. Later ones send their arguments through it.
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
    // Known immediately, because Node binds this kind of address synchronously.
    this.isHeld = this.#server.listening
    this.#server.unref()
    if (this.isHeld && isFile) writeFileSync(`${this.#address}.pid`, String(process.pid))
  }

  /** Resolves when the running application has received the arguments, or has ended. */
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

/** On macOS the address is a socket file. On other systems it is a name that is released with the process. */
export function lockAddress(folder: string, platform: NodeJS.Platform): string {
  const name = `desktop-shell-${createHash('sha256').update(folder).digest('hex').slice(0, 24)}`
  if (platform === 'linux') return `\0${name}`
  return platform === 'win32' ? `\\\\.\\pipe\\${name}` : join(tmpdir(), name)
}

/** Deletes the socket file of a killed process. */
function removeStaleSocket(address: string): void {
  try {
    process.kill(Number(readFileSync(`${address}.pid`, 'utf8')), 0)
  } catch {
    rmSync(address, { force: true })
  }
}
