import { createHash } from 'node:crypto'
import { cpSync, existsSync, readdirSync, readFileSync, renameSync, rmSync, statSync, utimesSync } from 'node:fs'
import { ServerResponse } from 'node:http'
import { basename, dirname, join } from 'node:path'
import type { Plugin } from 'vite'
import { places } from './places.mjs'
import { sources } from './sources.ts'

/**
 * Caches the packages that Vite bundles for the browser, because bundling takes 8 seconds of processor time. Each
 * run uses a copy: Vite changes the folder when it finds a new package, which would break the tests of another run.
 */
export function keepBundles(project: string): { cacheDir: string; plugin: Plugin } {
  const kept = join(places.cache, `browser-tests-${project}-${hashOfBundles()}`)
  const own = `${kept}-run-${process.pid}`
  let hasStarted = false
  const start = (depsFolder: string) => {
    hasStarted = true
    if (existsSync(kept)) {
      utimesSync(kept, new Date(), new Date())
      cpSync(kept, own, { recursive: true })
    }
    process.once('exit', () => {
      const isComplete = existsSync(join(depsFolder, '_metadata.json'))
      if (isComplete && !existsSync(kept)) renameSync(own, kept)
      else rmSync(own, { recursive: true, force: true })
      removeUnused(dirname(kept))
    })
  }
  return {
    cacheDir: own,
    // In a hook, because this configuration is also loaded for runs without browser tests.
    plugin: {
      name: 'keep-bundles',
      configResolved: ({ cacheDir }) => {
        if (!hasStarted) start(join(cacheDir, 'deps'))
      },
    },
  }
}

/** Changes with the set of imported packages, so that Vite never has to bundle another one during a test. */
function hashOfBundles(): string {
  const imported = new Set<string>()
  for (const { text } of sources())
    for (const [, name] of text.matchAll(/\b(?:from|import)[\s(]*'([^'.][^']*)'/g)) imported.add(name!)
  const settings = [
    'package-lock.json',
    'vitest.config.ts',
    'apps/desktop/vite.config.ts',
    'scripts/browser-test-server.ts',
  ]
  const hash = createHash('sha256').update([...imported].toSorted().join())
  for (const file of settings) hash.update(readFileSync(join(places.root, file)))
  return hash.digest('hex').slice(0, 12)
}

function removeUnused(folder: string): void {
  // Missing after a first run without browser tests.
  if (!existsSync(folder)) return
  const yesterday = Date.now() - 24 * 60 * 60 * 1000
  for (const name of readdirSync(folder)) {
    const path = join(folder, name)
    const isOld = (statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? Infinity) < yesterday
    if (basename(name).startsWith('browser-tests-') && isOld) rmSync(path, { recursive: true, force: true })
  }
}

/** Each test file loads about 400 modules in its own page. This makes them smaller and lets the browser cache them. */
export function lightModules(): Plugin {
  let isWatching = false
  return {
    name: 'light-modules',
    enforce: 'post',
    configureVitest: ({ vitest }) => {
      isWatching = vitest.config.watch
    },
    configureServer: ({ middlewares }) => {
      middlewares.use((_request, response, next) => {
        const end = response.end.bind(response)
        response.end = (...content: unknown[]) => {
          const isModule = response.getHeader('Content-Type') === 'text/javascript'
          // Calls the prototype's method, because Vitest has replaced this one to prevent the caching of bundled packages.
          if (isModule && !isWatching && !response.headersSent)
            ServerResponse.prototype.setHeader.call(response, 'Cache-Control', 'max-age=3600,immutable')
          return Reflect.apply(end, response, content)
        }
        next()
      })
    },
    // Removes source maps, which are half of the size and not needed in tests.
    transform: {
      filter: { id: /\/node_modules\// },
      handler: (code) => ({ code: code.replace(/\n\/\/# sourceMappingURL=data:.*\s*$/, ''), map: { mappings: '' } }),
    },
  }
}
