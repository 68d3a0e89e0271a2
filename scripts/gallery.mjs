// Serves the gallery, a page with all UI components in every state. Usage: npm run gallery [-- --port 4823]
import { join } from 'node:path'
import { parseArgs } from 'node:util'
import { createServer } from 'vite'
import { places } from './places.mjs'

const { values } = parseArgs({ options: { port: { type: 'string' } } })
const port = values.port === undefined ? undefined : Number(values.port)
if (Number.isNaN(port)) throw new Error(`--port ${values.port} is no number`)
const root = join(places.root, 'apps/gallery')

// Uses the build settings of the application, so that components look the same here.
const server = await createServer({
  configFile: join(places.root, 'apps/desktop/vite.config.ts'),
  root,
  cacheDir: join(places.cache, 'gallery'),
  optimizeDeps: { entries: [join(root, 'main.tsx')] },
  server: { port: port ?? 4823, strictPort: port !== undefined },
})
await server.listen()
console.log(`The gallery is at ${server.resolvedUrls?.local[0]}`)
