import { type FSWatcher, watch } from 'node:fs'
import { readdir, realpath, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { DEBOUNCE_MS, MAX_ENTRIES } from '../shared/theme-folder.ts'

/**
 * Calls `onChange` once after each burst of changes in the theme folder or in a theme, including themes that are
 * symbolic links. Returns a function that stops watching.
 */
export function watchThemeFolder(root: string, onChange: () => void): () => void {
  let isStopped = false
  let timer: NodeJS.Timeout | undefined
  let watches: FSWatcher[] = []

  function closeAll() {
    for (const each of watches) each.close()
    watches = []
  }

  function start(path: string, recursive: boolean) {
    try {
      const started = watch(path, { recursive }, settle)
      started.on('error', () => started.close())
      watches.push(started)
    } catch {
      // The folder was deleted, or the system's limit of watchers is reached. The other themes are still watched.
    }
  }

  /** New and linked themes need their own watchers, so all watchers are recreated after each burst of changes. */
  async function rebuild() {
    const themes = await themeFolders(root)
    if (isStopped) return
    closeAll()
    start(root, false)
    for (const theme of themes) start(theme, true)
  }

  function settle() {
    clearTimeout(timer)
    timer = setTimeout(() => {
      void rebuild().then(() => {
        if (!isStopped) onChange()
      })
    }, DEBOUNCE_MS)
  }

  void rebuild()
  return () => {
    isStopped = true
    clearTimeout(timer)
    closeAll()
  }
}

async function themeFolders(root: string): Promise<string[]> {
  const names = await readdir(root).catch(() => [])
  const kept = names.filter((name) => !name.startsWith('.')).slice(0, MAX_ENTRIES)
  const folders = await Promise.all(
    kept.map(async (name) => {
      const path = join(root, name)
      const isFolder = await stat(path).then(
        (found) => found.isDirectory(),
        () => false,
      )
      return isFolder ? realpath(path).catch(() => undefined) : undefined
    }),
  )
  return folders.filter((folder) => folder !== undefined)
}
