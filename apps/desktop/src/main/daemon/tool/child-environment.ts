import { delimiter, dirname, join } from 'node:path'

const packageScripts = join('node_modules', '.bin')
/** A folder that the build tool of native modules adds to PATH. */
const nativeBuildScripts = 'node-gyp-bin'

/**
 * Removes the folders that npm adds to PATH during development. Otherwise the daemon would find the project's own
 * tools there and list them as agent programs of this machine.
 */
export function withoutScriptBins(searchPath: string, scriptFolder: string, separator: string = delimiter): string {
  const own = new Set<string>()
  for (let folder = scriptFolder; ; folder = dirname(folder)) {
    own.add(join(folder, packageScripts))
    if (folder === dirname(folder)) break
  }
  return searchPath
    .split(separator)
    .filter((entry) => !own.has(entry) && entry.split(/[\\/]/).at(-1) !== nativeBuildScripts)
    .join(separator)
}

export const desktopSpawnEnv = (scriptFolder: string): NodeJS.ProcessEnv => ({
  ...process.env,
  PATH: withoutScriptBins(process.env['PATH'] ?? '', scriptFolder),
})
