import { mkdirSync, readdirSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { createRequire, Module, register } from 'node:module'
import { dirname, join, resolve } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'

/**
 * Usage: node start.mjs MAIN [ARGUMENTS]
 *
 * Runs a built main process with this stand-in in place of `electron`. The stand-in is bundled once for each state
 * of its sources, because transpiling it at every start would be slow.
 */
const here = dirname(fileURLToPath(import.meta.url))
const [main, ...rest] = process.argv.slice(2)
if (!main) {
  console.error('Usage: node start.mjs path/to/main/index.js [arguments]')
  process.exit(2)
}
const mainFile = resolve(main)
process.argv = [process.argv[0] ?? 'node', mainFile, ...rest]

const bundle = await ensureBundle()
// Loaded first, so that the browser starts while the main process loads.
const { app, runDesktopShell } = createRequire(import.meta.url)(bundle)
runDesktopShell()

const resolveFilename = Reflect.get(Module, '_resolveFilename')
Reflect.set(Module, '_resolveFilename', (/** @type {string} */ name, /** @type {unknown[]} */ ...others) =>
  /^electron(\/(main|common))?$/.test(name) ? bundle : resolveFilename(name, ...others),
)
const hook = `export const resolve = (name, context, next) => /^electron(\\/(main|common))?$/.test(name)
  ? { url: ${JSON.stringify(pathToFileURL(bundle).href)}, format: 'commonjs', shortCircuit: true } : next(name, context)`
register(`data:text/javascript,${encodeURIComponent(hook)}`)

const late = setTimeout(() => {
  console.error(
    'The main process still waits at its top level. The shell is ready only after that: use whenReady().then(…).',
  )
  process.exit(1)
}, 60_000)
await import(pathToFileURL(mainFile).href)
clearTimeout(late)
await app.start()

async function ensureBundle() {
  const sources = ['src', 'page'].flatMap((folder) =>
    readdirSync(join(here, folder)).map((name) => join(here, folder, name)),
  )
  const newest = Math.max(...[...sources, fileURLToPath(import.meta.url)].map((file) => statSync(file).mtimeMs))
  const folder = join(here, '../../node_modules/.cache/quorvel/desktop-shell')
  const file = join(folder, `electron-${Math.round(newest).toString(36)}.cjs`)
  if (statSync(file, { throwIfNoEntry: false })) return file

  const { build } = await import('esbuild')
  /** @param {string} entry @param {import('esbuild').BuildOptions} options */
  const bundled = async (entry, options) => {
    const { outputFiles } = await build({
      entryPoints: [join(here, entry)],
      bundle: true,
      write: false,
      target: 'es2024',
      ...options,
    })
    return outputFiles?.[0]?.text ?? ''
  }
  const [mainWorld, preloadWorld] = await Promise.all(
    ['page/main-world.ts', 'page/preload-world.ts'].map((entry) => bundled(entry, { format: 'iife', minify: true })),
  )
  const text = await bundled('src/electron.ts', {
    format: 'cjs',
    platform: 'node',
    target: 'node20',
    define: {
      MAIN_WORLD_SCRIPT: JSON.stringify(mainWorld),
      PRELOAD_WORLD_SCRIPT: JSON.stringify(preloadWorld),
      EXTENSION_FOLDER: JSON.stringify(join(here, 'extension')),
    },
  })
  // Several processes may build at the same time, so each one moves a complete file into place.
  mkdirSync(folder, { recursive: true })
  for (const old of readdirSync(folder)) {
    const path = join(folder, old)
    if (Date.now() - (statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? 0) > 86_400_000)
      rmSync(path, { force: true })
  }
  writeFileSync(`${file}.${process.pid}`, text)
  renameSync(`${file}.${process.pid}`, file)
  return file
}
