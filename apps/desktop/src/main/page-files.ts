import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { net, protocol } from 'electron'
import { pageScheme } from './page-address.ts'

/**
 * Registers the custom scheme of the page. Must be called before the app's "ready" event, because Electron accepts no
 * new schemes later.
 */
export function announcePageScheme(): void {
  const privileges = { standard: true, secure: true, supportFetchAPI: true, stream: true, codeCache: true }
  protocol.registerSchemesAsPrivileged([{ scheme: pageScheme, privileges }])
}

/** Serves the files of the built page, and none outside their folder. */
export function servePageFiles(folder = join(import.meta.dirname, '../renderer')): void {
  protocol.handle(pageScheme, (request) => {
    const file = fileFor(request.url, folder)
    return file && existsSync(file) ? net.fetch(pathToFileURL(file).href) : new Response(null, { status: 404 })
  })
}

export function fileFor(address: string, folder: string): string | undefined {
  try {
    // The path is decoded first, because an escaped slash could lead out of the folder.
    const file = join(folder, decodeURIComponent(new URL(address).pathname))
    return file.startsWith(join(folder, '/')) ? file : undefined
  } catch {
    return undefined
  }
}
