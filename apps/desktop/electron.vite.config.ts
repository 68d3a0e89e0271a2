import { join } from 'node:path'
import { defineConfig } from 'electron-vite'
import { places } from '../../scripts/places.mjs'
import pages from './vite.config.ts'

// A named build has its own folder. Without this variable, Electron would start the default build, which is the `main`
// file in package.json.
if (places.name) process.env['ELECTRON_ENTRY'] ??= join(places.build, 'main/index.js')

const source = join(places.root, 'apps/desktop/src')

export default defineConfig({
  main: {
    build: {
      outDir: join(places.build, 'main'),
      // What package.json lists under dependencies is required at run time; devDependencies are bundled. Workspace packages
      // export TypeScript, so they must stay under devDependencies.
      rolldownOptions: { input: { index: join(source, 'main/index.ts'), speech: join(source, 'main/speech.ts') } },
    },
  },
  preload: {
    build: {
      outDir: join(places.build, 'preload'),
      // A sandboxed window loads one CommonJS file and can require nothing but electron.
      externalizeDeps: false,
      rolldownOptions: {
        input: join(source, 'preload/index.ts'),
        output: { format: 'cjs', entryFileNames: '[name].cjs' },
      },
    },
  },
  renderer: {
    ...pages,
    build: { ...pages.build, rolldownOptions: { input: join(source, 'renderer/index.html') } },
  },
})
