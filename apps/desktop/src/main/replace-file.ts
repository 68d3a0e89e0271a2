import { renameSync, rmSync, writeFileSync } from 'node:fs'

/** Writes a file whole or not at all: a full disk or a killed process leaves the earlier one as it was. */
export function replaceFile(path: string, text: string): void {
  const draft = `${path}.tmp`
  try {
    writeFileSync(draft, text)
    renameSync(draft, path)
  } catch (error) {
    rmSync(draft, { force: true })
    throw error
  }
}
