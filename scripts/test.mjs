import { spawn } from 'node:child_process'
import { stripVTControlCharacters } from 'node:util'
import { failWith, setUp } from './setup.mjs'
import { places } from './places.mjs'

/** Runs all checks: types, lint, format, unit tests, the build, and the journeys in real windows. */

try {
  setUp({ browser: true })
} catch (error) {
  failWith(error)
}

/** The lines of a tool's output that are shown after a successful check: its summary, and tests that needed a second attempt. */
const closingLine = /^\s*(Test Files|Tests|Duration|Found|Finished|Passed only at its second try)\b/

/** @param {string} name @param {string[]} command @returns {Promise<boolean>} */
function check(name, command) {
  const start = performance.now()
  const [program = '', ...args] = command
  return new Promise((resolve) => {
    const child = spawn(program, args, {
      cwd: places.root,
      shell: process.platform === 'win32',
      env: { ...process.env, FORCE_COLOR: process.stdout.isTTY ? '1' : '0' },
    })
    /** @type {Buffer[]} */
    const output = []
    child.stdout.on('data', (part) => output.push(part))
    child.stderr.on('data', (part) => output.push(part))
    child.on('close', (status) => {
      const seconds = ((performance.now() - start) / 1000).toFixed(1)
      const text = Buffer.concat(output).toString()
      if (status !== 0) process.stdout.write(text)
      console.log(`${status === 0 ? 'passed' : 'FAILED'}  ${name}  ${seconds} s`)
      for (const line of stripVTControlCharacters(text).split('\n'))
        if (closingLine.test(line)) console.log(`  ${line.trim()}`)
      resolve(status === 0)
    })
  })
}

/**
 * The checks of a group run in parallel. The build is separate from lint because it temporarily writes files next
 * to the sources. The journeys need the finished build and all processor cores.
 */
const groups = [
  [() => check('build', ['npm', 'run', '--silent', 'build'])],
  [
    () => check('types', ['npx', 'tsc', '-b']),
    () => check('lint', ['npx', 'oxlint']),
    () => check('format', ['npx', 'oxfmt', '--check']),
    () => check('unit tests', ['npx', 'vitest', 'run', '--project', 'node*']),
  ],
  // In a group of its own, because running in parallel with the others would take longer in total.
  [() => check('unit tests in the browser', ['npx', 'vitest', 'run', '--project', 'browser'])],
  [() => check('journeys', ['npx', 'vitest', 'run', '--config', 'journeys/vitest.config.ts'])],
]

let passed = true
for (const group of groups) {
  const results = await Promise.all(group.map((start) => start()))
  passed &&= results.every(Boolean)
}
process.exit(passed ? 0 : 1)
