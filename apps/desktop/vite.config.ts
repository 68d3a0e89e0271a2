import { join } from 'node:path'
import tailwindcss from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { defineConfig } from 'vite'
import { places } from '../../scripts/places.mjs'
import { compileAhead } from './compile-ahead.ts'
import { startCode } from './start-code.ts'

/** The pages alone: used by electron-vite, by `vite` for work in a plain browser, and by the browser tests. */
export default defineConfig({
  root: join(places.root, 'apps/desktop/src/renderer'),
  // Named, because the browser tests have another root.
  publicDir: join(places.root, 'apps/desktop/src/renderer/public'),
  cacheDir: join(places.cache, 'pages'),
  plugins: [react(), tailwindcss(), startCode(), compileAhead()],
  // Not strict: the next developer gets the next free port.
  server: { host: '127.0.0.1', port: 4813, strictPort: false },
  // Workers are no part of the page's own import tree; unnamed, their packages would reload the page when first met.
  optimizeDeps: {
    entries: [join(places.root, 'apps/desktop/src/renderer/main.tsx'), join(places.root, 'packages/**/*.worker.ts')],
  },
  worker: { format: 'es' },
  build: {
    outDir: join(places.build, 'renderer'),
    emptyOutDir: true,
    manifest: true,
    minify: true,
    target: 'chrome156',
    assetsInlineLimit: 0,
    chunkSizeWarningLimit: 2000,
  },
})
