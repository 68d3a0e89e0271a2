import { delimiter, dirname, join } from 'node:path'

const packageScripts = join('node_modules', '.bin')
/** Put on the search path by the tool that builds native modules. */
const nativeBuildScripts = 'node-gyp-bin'

/**
 * Drops what a package runner puts in front of the search path during development. The daemon would find the project's own tools
 * there and take them for the machine's agent programs.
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
