/*
 * Walks the source folders with a stack of folders still to read and yields TypeScript files one
 * at a time, so a file's text is read only when the caller asks for it.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { places } from './places.mjs'

const skipped = new Set(['node_modules', 'out', 'public', 'locales'])

/** All source files of the packages with their contents. */
export function* sources(): Generator<{ path: string; text: string }> {
  const folders = ['apps', 'packages', 'standins'].map((name) => join(places.root, name))
  for (let folder = folders.pop(); folder; folder = folders.pop())
    for (const entry of readdirSync(folder, { withFileTypes: true })) {
      const path = join(folder, entry.name)
      if (entry.isDirectory()) {
        // A skipped name cuts off its whole subtree, at any depth.
        if (!skipped.has(entry.name)) folders.push(path)
      } else if (/\.tsx?$/.test(entry.name)) yield { path, text: readFileSync(path, 'utf8') }
    }
}
