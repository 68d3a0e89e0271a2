import { execFileSync } from 'node:child_process'
import { chmodSync, copyFileSync, existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { fileURLToPath } from 'node:url'
import { build } from 'esbuild'

const mark = '// The practice tool: its daemon runs no agents.'

/** Whether a file is this stand-in rather than the real tool. @param {string} path */
export const isPracticeTool = (path) => existsSync(path) && readFileSync(path).includes(mark)

/** @typedef {{ version: string, commit: string, buildCommit: string, date: string }} Stamps */

/**
 * Builds the tool as one executable file: a Node script, or a program of its own for Windows, which can't run scripts.
 * @param {string} output @param {Stamps} stamps
 */
export async function buildTool(output, stamps) {
  if (!output.endsWith('.exe')) return buildScript(output, stamps)
  if (process.platform !== 'win32')
    throw new Error('the practice tool for Windows contains Node.js for Windows, so it can only be built there')
  return buildProgram(output, stamps)
}

/** @param {string} output @param {Stamps} stamps */
async function buildScript(output, stamps) {
  mkdirSync(dirname(output), { recursive: true })
  await build({
    entryPoints: [fileURLToPath(new URL('main.ts', import.meta.url))],
    outfile: output,
    allowOverwrite: true,
    bundle: true,
    platform: 'node',
    target: 'node20',
    // An IIFE works as a CommonJS and as an ES module. Node chooses by the folder, because the file has no extension.
    format: 'iife',
    banner: { js: `#!/usr/bin/env node\n${mark}\nglobalThis.require ??= (name) => process.getBuiltinModule(name)` },
    define: { TOOL_STAMPS: JSON.stringify(stamps) },
    logLevel: 'error',
  })
  chmodSync(output, 0o755)
}

/**
 * Builds a copy of the running Node that contains the script and starts it.
 * @param {string} output @param {Stamps} stamps
 */
export async function buildProgram(output, stamps) {
  const script = `${output}.script`
  const settings = `${output}.json`
  const blob = `${output}.blob`
  await buildScript(script, stamps)
  writeFileSync(settings, JSON.stringify({ main: script, output: blob, disableExperimentalSEAWarning: true }))
  execFileSync(process.execPath, ['--experimental-sea-config', settings], { stdio: 'pipe' })
  copyFileSync(process.execPath, output)
  // @ts-expect-error This package has no types.
  const { inject } = await import('postject')
  // This text marks the place in Node's executable that tells whether it contains a script.
  const sentinelFuse = 'NODE_SEA_FUSE_fce680ab2cc467b6e072b8b5df1996b2'
  await inject(output, 'NODE_SEA_BLOB', readFileSync(blob), { sentinelFuse })
  for (const part of [script, settings, blob]) rmSync(part)
}
