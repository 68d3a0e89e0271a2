import { renameSync, rmSync, writeFileSync } from 'node:fs'

/**
 * Replaces a file atomically: if the disk is full or the process is killed, the old file stays unchanged. Pass
 * `mode` for files that contain a secret; the temporary file is created with it.
 */
export function replaceFile(path: string, text: string, mode?: number): void {
  const draft = `${path}.tmp`
  try {
    if (mode !== undefined) rmSync(draft, { force: true }) // writing to a leftover file would keep its old mode
    writeFileSync(draft, text, { mode })
    renameSync(draft, path)
  } catch (error) {
    rmSync(draft, { force: true })
    throw error
  }
}
