import { spawnSync } from 'node:child_process'
import { places } from './places.mjs'
import { failWith, setUp } from './setup.mjs'

/**
 * Measures start-up times, frame rates, input delays and memory. `npm run bench -- application` runs only the file
 * with that name.
 */
try {
  setUp({ browser: true })
} catch (error) {
  failWith(error)
}

/** Returns whether the command succeeded. @param {string[]} args @returns {boolean} */
function run(...args) {
  return (
    spawnSync('npx', args, { cwd: places.root, stdio: 'inherit', shell: process.platform === 'win32' }).status === 0
  )
}
if (!run('npm', 'run', '--silent', 'build', '--workspace', 'apps/desktop', '--', '--logLevel', 'warn')) process.exit(1)

const vitest = ['vitest', 'run', '--config', 'journeys/bench/vitest.config.ts', '--passWithNoTests']
// One after another, because parallel runs would slow each other down. The second runs even if the first has failed.
const results = ['pages', 'application'].map((project) =>
  run(...vitest, '--project', project, ...process.argv.slice(2)),
)
process.exit(results.every(Boolean) ? 0 : 1)
