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
run('vitest', 'run', '--config', 'journeys/bench/vitest.config.ts', ...process.argv.slice(2))
