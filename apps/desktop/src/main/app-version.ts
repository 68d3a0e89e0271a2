import { execFileSync } from 'node:child_process'
import { app } from 'electron'

/** The version of the release or, when running from the sources, the output of `git describe`. */
export function getAppVersion(): string {
  return app.isPackaged ? app.getVersion() : describeSources(app.getAppPath()) || app.getVersion()
}

/**
 * Returns the output of `git describe`, for example "1.4.0-12-gabc1234-dirty". Returns an empty string if git fails.
 */
export function describeSources(folder: string): string {
  try {
    const tag = execFileSync('git', ['describe', '--tags', '--match', 'v[0-9]*', '--always', '--dirty'], {
      cwd: folder,
      encoding: 'utf8',
      stdio: ['ignore', 'pipe', 'ignore'],
    })
    return tag.trim().replace(/^v/, '')
  } catch {
    return ''
  }
}
