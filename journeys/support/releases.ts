/*
 * Serves release files from memory on a free local port, and can spoil its answers on request.
 * Publishing puts content and matching checksums into one map, which the handler reads anew for
 * each request, so releases can appear or change while the application runs. The server stops with
 * the journey that started it.
 */
import { execFileSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { mkdirSync, readFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { watchJourney } from './evidence.ts'
import { buildPracticeTool } from './installed.ts'

/** How downloading a release can fail. */
export type Trouble = 404 | 503 | 'wrong digest' | 'half a body'

const hash = (algorithm: string, content: Buffer) => createHash(algorithm).update(content)

/** Simulates the host from which the application downloads its tool and updates. */
export async function startReleases(folder: string) {
  const files = new Map<string, Buffer>()
  let trouble: { path: string; is: Trouble } | undefined
  const server = createServer((request, response) => {
    const path = new URL(request.url ?? '/', 'http://localhost').pathname
    const content = files.get(path)
    // Only one disturbance is active at a time, and it matches by substring: "checksums" spoils
    // the checksum list but leaves the archive intact.
    const is = trouble && path.includes(trouble.path) ? trouble.is : undefined
    // A numeric trouble wins even over a published file. A path that was never published gives 404
    // under any other trouble.
    if (typeof is === 'number' || !content) response.writeHead(typeof is === 'number' ? is : 404).end()
    else if (is === 'half a body') {
      // Announces the full length but sends half, such as 500 of 1000 bytes, and then breaks the
      // connection, so the client can tell that the body is incomplete.
      response.writeHead(200, { 'content-length': content.length })
      response.write(content.subarray(0, content.length / 2), () => response.destroy())
    } else {
      // Replaces the first 63 of a checksum's 64 digits by zeros.
      const text =
        is === 'wrong digest' ? Buffer.from(content.toString().replaceAll(/\b[\da-f]{63}/g, '0'.repeat(63))) : content
      response.writeHead(200, { 'content-length': text.length }).end(text)
    }
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  watchJourney({
    saveEvidence: async () => {},
    async stop() {
      // `close()` stops new connections first. Ending the open ones afterwards leaves none behind.
      server.close()
      server.closeAllConnections()
    },
  })

  return {
    /** The value for the variable DESKTOP_SHELL_HOSTS. */
    hosts: `quorvel.example=http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    /** Makes downloads fail whose path contains this text, until the next call. */
    disturb: (path?: string, is: Trouble = 404): void => void (trouble = path === undefined ? undefined : { path, is }),

    async publishTool(version: string): Promise<void> {
      mkdirSync(folder, { recursive: true })
      await buildPracticeTool(join(folder, 'quorvel'), version)
      const name = `quorvel-cli-${version}-linux-${process.arch === 'arm64' ? 'arm64' : 'amd64'}.tar.gz`
      execFileSync('tar', ['-czf', name, 'quorvel'], { cwd: folder })
      const sums = execFileSync('sha256sum', [name], { cwd: folder })
      // Replaces the previous list, so it names only the version published last. Running in
      // `folder` with a bare name keeps paths out of the list.
      files.set('/quorvel/downloads/cli/checksums.txt', sums)
      files.set(`/quorvel/downloads/cli/${name}`, readFileSync(join(folder, name)))
    },
    publishUpdate(version: string, program: string): void {
      const content = Buffer.from(program)
      const sha512 = hash('sha512', content).digest('base64')
      const name = `dravik-desktop-${version}.AppImage`
      // The line breaks and four spaces keep these keys inside the list item under `files:` in the
      // YAML below.
      const entry = `url: ${name}\n    sha512: ${sha512}\n    size: ${content.length}`
      const metadata = `version: ${version}\nfiles:\n  - ${entry}\npath: ${name}\nsha512: ${sha512}\nreleaseDate: '2027-01-04T09:00:00.000Z'\n`
      const suffix = process.arch === 'arm64' ? '-arm64' : ''
      files.set(`/quorvel/downloads/desktop/latest-linux${suffix}.yml`, Buffer.from(metadata))
      files.set(`/quorvel/downloads/desktop/${name}`, content)
    },
  }
}
