import { join } from 'node:path'
import { fileURLToPath } from 'node:url'

const root = fileURLToPath(new URL('..', import.meta.url))
const name = process.env['QUORVEL_TRY'] || undefined
if (name && !/^[a-z\d-]+$/.test(name))
  throw new Error(`QUORVEL_TRY is "${name}": use small letters, digits and hyphens only`)

/** QUORVEL_STATE changes the folder for profile and data, but not that of the build, so that journeys can share one build. */
const state = process.env['QUORVEL_STATE'] || join(root, '.local', name ?? 'main')

/** The folders of a run. QUORVEL_TRY=name gives it separate ones, so that several people can work in one checkout. */
export const places = {
  root,
  name,
  /** Inside apps/desktop, because the built main process resolves its packages from there. */
  build: join(root, 'apps/desktop/out', name ? `try-${name}` : ''),
  cache: join(root, 'node_modules/.cache/quorvel', name ?? 'main'),
  profile: join(state, 'profile'),
  data: join(state, 'data'),
  /** Replaces `~/.quorvel`, where the command-line tool stores its daemons' files. */
  daemons: join(state, 'daemons'),
}
