import { chmodSync, mkdirSync } from 'node:fs'
import { dirname } from 'node:path'
import { fileURLToPath } from 'node:url'
import { build } from 'esbuild'

/**
 * Bundles the tool into one executable Node script.
 * @param {string} output
 * @param {{ version: string, commit: string, buildCommit: string, date: string }} stamps
 */
export async function buildTool(output, stamps) {
  mkdirSync(dirname(output), { recursive: true })
  await build({
    entryPoints: [fileURLToPath(new URL('src/main.ts', import.meta.url))],
    outfile: output,
    allowOverwrite: true,
    bundle: true,
    platform: 'node',
    target: 'node20',
    // Node takes a file without an ending for CommonJS or for a module, depending on the folder that it lies in.
    format: 'iife',
    banner: { js: '#!/usr/bin/env node\nglobalThis.require ??= (name) => process.getBuiltinModule(name)' },
    define: { TOOL_STAMPS: JSON.stringify(stamps) },
    logLevel: 'error',
  })
  chmodSync(output, 0o755)
}
