import { join } from 'node:path'
import tailwindcss from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { defineConfig } from 'vite'
import { places } from '../../scripts/places.mjs'
import { compileAhead } from './compile-ahead.ts'
import { refuseSlowStyles } from './slow-styles.ts'
import { startCode } from './start-code.ts'

/**
 * Builds and serves the pages. Used by electron-vite, by `npm run pages` for development, and by the browser tests.
 */
export default defineConfig({
  root: join(places.root, 'apps/desktop/src/renderer'),
  // Set explicitly, because the browser tests have another root.
  publicDir: join(places.root, 'apps/desktop/src/renderer/public'),
  cacheDir: join(places.cache, 'pages'),
  plugins: [react(), tailwindcss(), startCode(), compileAhead(), refuseSlowStyles()],
  // If the port is in use, for example by another developer, the server takes the next free one.
  server: { host: '127.0.0.1', port: 4813, strictPort: false },
  // The dependency scan doesn't find workers by itself. Their packages would then be discovered on first use, and the
  // server would reload the page.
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
