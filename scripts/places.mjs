import { join } from 'node:path'
import { fileURLToPath } from 'node:url'

const root = fileURLToPath(new URL('..', import.meta.url))
const name = process.env['QUORVEL_TRY'] || undefined
if (name && !/^[a-z\d-]+$/.test(name))
  throw new Error(`QUORVEL_TRY is "${name}": use small letters, digits and hyphens only`)

/** QUORVEL_STATE moves profile and data alone: journeys share one build and nothing else. */
const state = process.env['QUORVEL_STATE'] || join(root, '.local', name ?? 'main')

/** Where a run keeps its things. QUORVEL_TRY=name gives it folders of its own, so that several people can work in one checkout. */
export const places = {
  root,
  name,
  /** Inside apps/desktop, because the built main process looks for its packages from there. */
  build: join(root, 'apps/desktop/out', name ? `try-${name}` : ''),
  cache: join(root, 'node_modules/.cache/quorvel', name ?? 'main'),
  profile: join(state, 'profile'),
  data: join(state, 'data'),
  /** Stands in for `~/.quorvel`, where the command-line tool keeps its daemons. */
  daemons: join(state, 'daemons'),
}
