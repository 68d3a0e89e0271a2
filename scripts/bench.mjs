import { spawnSync } from 'node:child_process'
import { places } from './places.mjs'
import { failWith, setUp } from './setup.mjs'

/** Measures what people feel: starts, frames, keys, memory. `npm run bench -- application` measures one file's figures alone. */
try {
  setUp({ browser: true })
} catch (error) {
  failWith(error)
}

/** @param {string[]} args */
function run(...args) {
  const { status } = spawnSync('npx', args, {
    cwd: places.root,
    stdio: 'inherit',
    shell: process.platform === 'win32',
  })
  if (status !== 0) process.exit(status ?? 1)
}
run('npm', 'run', '--silent', 'build', '--workspace', 'apps/desktop', '--', '--logLevel', 'warn')
// One kind after the other: side by side each would measure the other's load.
for (const project of ['pages', 'application'])
  run(
    'vitest',
    'run',
    '--config',
    'journeys/bench/vitest.config.ts',
    '--passWithNoTests',
    '--project',
    project,
    ...process.argv.slice(2),
  )
