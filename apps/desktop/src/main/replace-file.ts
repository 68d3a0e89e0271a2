import { renameSync, rmSync, writeFileSync } from 'node:fs'

/**
 * Writes a file whole or not at all: a full disk or a killed process leaves the earlier one as it was. `mode` is for files that
 * hold a secret: the draft has it from its first byte.
 */
export function replaceFile(path: string, text: string, mode?: number): void {
  const draft = `${path}.tmp`
  try {
    if (mode !== undefined) rmSync(draft, { force: true }) // one that is left over would keep its own mode
    writeFileSync(draft, text, { mode })
    renameSync(draft, path)
  } catch (error) {
    rmSync(draft, { force: true })
    throw error
  }
}
