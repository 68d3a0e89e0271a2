import { spawnSync } from 'node:child_process'
import { places } from './places.mjs'
import { failWith, setUp } from './setup.mjs'

/** Measures what people feel: starts, frames, keys, memory. `npm run bench -- application` measures one file's figures alone. */
try {
  setUp({ browser: true })
} catch (error) {
  failWith(error)
}

/** @param {string[]} args @returns {boolean} whether it went well */
function run(...args) {
  return (
    spawnSync('npx', args, { cwd: places.root, stdio: 'inherit', shell: process.platform === 'win32' }).status === 0
  )
}
if (!run('npm', 'run', '--silent', 'build', '--workspace', 'apps/desktop', '--', '--logLevel', 'warn')) process.exit(1)

const vitest = ['vitest', 'run', '--config', 'journeys/bench/vitest.config.ts', '--passWithNoTests']
// One kind after the other: side by side each would measure the other's load. A failure in one leaves the other's figures.
const results = ['pages', 'application'].map((project) =>
  run(...vitest, '--project', project, ...process.argv.slice(2)),
)
process.exit(results.every(Boolean) ? 0 : 1)
