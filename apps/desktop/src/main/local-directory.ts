import { messageOf } from '@quorvel/core/lib/message-of.ts'
import { execFile } from 'node:child_process'
import { access, constants, stat } from 'node:fs/promises'
import { basename, isAbsolute } from 'node:path'
import { dialog } from 'electron'
import type { LocalDirectoryResult, PickDirectoryResult } from '@quorvel/core/desktop/bridge.ts'
import { answer } from './page-door.ts'

/** Lets pages pick and validate the folders in which agents work. */
export function setupLocalDirectory(mainWindow: () => Electron.BrowserWindow | undefined): void {
  answer('local-directory:pick', (start, sender) =>
    pickDirectory(sender.window.isDestroyed() ? mainWindow() : sender.window, start),
  )
  answer('local-directory:validate', (path) => validateLocalDirectory(path))
}

async function pickDirectory(window: Electron.BrowserWindow | undefined, start: unknown): Promise<PickDirectoryResult> {
  if (!window) return { ok: false, reason: 'no_window' }
  try {
    const { canceled, filePaths } = await dialog.showOpenDialog(window, {
      properties: ['openDirectory', 'createDirectory'],
      ...(typeof start === 'string' && start && { defaultPath: start }),
    })
    const [path] = filePaths
    if (canceled || !path) return { ok: false, reason: 'cancelled' }
    return { ok: true, path, basename: basename(path) }
  } catch (error) {
    return { ok: false, reason: 'error', error: messageOf(error) }
  }
}

export async function validateLocalDirectory(path: unknown, may = access): Promise<LocalDirectoryResult> {
  if (!path) return { ok: false, reason: 'not_absolute' }
  if (typeof path !== 'string') throw new TypeError('The folder path must be a text')
  if (!isAbsolute(path)) return { ok: false, reason: 'not_absolute' }
  try {
    if (!(await stat(path)).isDirectory()) return { ok: false, reason: 'not_a_directory' }
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return { ok: false, reason: 'not_found' }
    return { ok: false, reason: 'error', error: messageOf(error) }
  }
  const allows = (mode: number) =>
    may(path, mode).then(
      () => true,
      () => false,
    )
  if (!(await allows(constants.R_OK))) return { ok: false, reason: 'not_readable' }
  if (!(await allows(constants.W_OK))) return { ok: false, reason: 'not_writable' }
  return { ok: true, is_git_repo: await isInsideGitWorkTree(path) }
}

/** Whether agents can create a git worktree from this folder. Returns `false` if git is missing or fails. */
export function isInsideGitWorkTree(path: string): Promise<boolean> {
  // Git hooks set these variables, and git would then report on the hook's repository. They are inherited if a hook
  // started the app.
  const env = { ...process.env, GIT_DIR: undefined, GIT_WORK_TREE: undefined }
  return new Promise((resolve) => {
    execFile('git', ['rev-parse', '--is-inside-work-tree'], { cwd: path, env, timeout: 5000 }, (error, output) =>
      resolve(!error && output.trim() === 'true'),
    )
  })
}
