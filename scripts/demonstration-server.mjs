import { spawn } from 'node:child_process'
import { mkdirSync, readFileSync, renameSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { places } from './places.mjs'

const folder = join(places.root, 'standins/workspace-server')

/** @type {Promise<string> | undefined} */
let bundled

/** Bundles the server into one file. Loading its hundreds of modules one by one takes longer than the rest of a start. */
async function bundle() {
  const { build } = await import('esbuild')
  const file = join(places.cache, 'workspace-server.mjs')
  // Several processes may build at the same time, so each one moves a complete file into place.
  const draft = `${file}.${process.pid}`
  await build({
    entryPoints: [join(folder, 'src/index.ts')],
    outfile: draft,
    bundle: true,
    platform: 'node',
    format: 'esm',
    target: 'node20',
    logLevel: 'warning',
    external: ['libsql'], // has a native module
    // ES modules have no `require`, but the CommonJS packages in the bundle call it.
    banner: { js: "import { createRequire as from } from 'node:module'; const require = from(import.meta.url)" },
    plugins: [
      {
        name: 'source-urls',
        setup(bundler) {
          // Sources use `import.meta.url` to find files next to them. In the bundle it would be the bundle's own URL.
          bundler.onLoad({ filter: /\.(ts|mjs)$/ }, ({ path }) => {
            if (path.includes('node_modules')) return undefined
            const url = JSON.stringify(pathToFileURL(path).href)
            const contents = readFileSync(path, 'utf8').replaceAll('import.meta.url', url)
            return { contents, loader: path.endsWith('.ts') ? 'ts' : 'js' }
          })
        },
      },
    ],
  })
  renameSync(draft, file)
  return file
}

/**
 * Starts the demonstration server. It is ready when the file `note` contains its address.
 * @param {string} data The folder for its data.
 * @param {{ variant: string, fresh?: boolean, stdio: import('node:child_process').StdioOptions }} options
 */
export async function startDemonstrationServer(data, { variant, fresh = false, stdio }) {
  const program = await (bundled ??= bundle())
  const note = join(data, 'server.json')
  mkdirSync(data, { recursive: true })
  rmSync(note, { force: true })
  const choices = ['--data', data, '--variant', variant, ...(fresh ? ['--fresh'] : [])]
  const server = spawn(process.execPath, [program, ...choices], { cwd: folder, stdio })
  return { server, note }
}
