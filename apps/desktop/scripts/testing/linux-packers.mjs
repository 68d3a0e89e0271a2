import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/**
 * Creates replacements for the programs with which the packager packs for Linux, because it would download them. They
 * get the same files and arguments, but write them to a tar archive.
 */

/** Receives the package's fields as options, and its files as `SOURCE=DESTINATION`. */
const fpm = `#!/usr/bin/env node
const { execFileSync } = require('node:child_process')
const { cpSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } = require('node:fs')
const { tmpdir } = require('node:os')
const { dirname, join } = require('node:path')
const root = mkdtempSync(join(tmpdir(), 'fpm-'))
const fields = {}
let name
for (const argument of process.argv.slice(2)) {
  if (name === undefined && /^-/.test(argument)) name = argument.replace(/^-+/, '')
  else if (name === undefined) {
    const [source, destination] = argument.split('=')
    mkdirSync(dirname(join(root, destination)), { recursive: true })
    cpSync(source, join(root, destination), { recursive: true, verbatimSymlinks: true })
  } else {
    ;(fields[name] ??= []).push(argument)
    name = undefined
  }
  if (name === 'force') name = undefined
}
writeFileSync(join(root, 'fields.json'), JSON.stringify(fields))
execFileSync('tar', ['-cf', fields.package[0], '-C', root, '.'])
rmSync(root, { recursive: true })
`

/** Is called as `mksquashfs FOLDER FILE -offset BYTES …`, and leaves room for the runtime at the start of the file. */
const mksquashfs = `#!/bin/sh
head -c "$4" /dev/zero > "$2" && tar -cf - -C "$1" . >> "$2"
`

/** The length of the fake runtime, after which an AppImage's files start. */
export const runtimeLength = 512

/** @param {string} folder @returns The environment variables that make the packager use these programs. */
export function makeLinuxPackers(folder) {
  for (const name of ['runtimes', 'lib/x64']) mkdirSync(join(folder, name), { recursive: true })
  writeFileSync(join(folder, 'fpm'), fpm, { mode: 0o755 })
  writeFileSync(join(folder, 'mksquashfs'), mksquashfs, { mode: 0o755 })
  writeFileSync(join(folder, 'desktop-file-validate'), '#!/bin/sh\n', { mode: 0o755 })
  writeFileSync(join(folder, 'runtimes/runtime-x64'), Buffer.alloc(runtimeLength, 'runtime'))
  return { CUSTOM_FPM_PATH: join(folder, 'fpm'), APPIMAGE_TOOLS_PATH: folder }
}
