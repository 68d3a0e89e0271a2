import { chmodSync, existsSync, mkdirSync, readFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { fileURLToPath } from 'node:url'
import { build } from 'esbuild'

const mark = '// The practice tool: its daemon runs no agents.'

/** Whether a file is this stand-in rather than the real tool. @param {string} path */
export const isPracticeTool = (path) => existsSync(path) && readFileSync(path).subarray(0, 500).includes(mark)

/**
 * Bundles the tool into one executable Node script.
 * @param {string} output
 * @param {{ version: string, commit: string, buildCommit: string, date: string }} stamps
 */
export async function buildTool(output, stamps) {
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
