import type { LocalDirectoryResult } from '@quorvel/core/desktop/bridge.ts'
import { pickDirectory, validateLocalDirectory } from '../../platform/local-directory.ts'

export interface LocalFolder {
  path: string
  /** The name of the folder, without its path. */
  label: string
  isGitRepo: boolean
}

type CheckFailure = Extract<LocalDirectoryResult, { ok: false }>['reason'] | 'unsupported'

export type LocalFolderChoice =
  | { ok: true; folder: LocalFolder }
  | { ok: false; reason: 'cancelled' }
  /** The folder picker did not open. */
  | { ok: false; reason: 'pick_failed'; error?: string }
  /** The folder can't be used. `check` is the reason. */
  | { ok: false; reason: 'invalid'; check: CheckFailure; error?: string }

/** Opens the system's folder picker, and checks that agents can work in the selected folder. */
export async function chooseLocalFolder(startIn?: string): Promise<LocalFolderChoice> {
  const picked = await pickDirectory(startIn)
  if (!picked.ok) {
    if (picked.reason === 'cancelled') return { ok: false, reason: 'cancelled' }
    return { ok: false, reason: 'pick_failed', ...('error' in picked && { error: picked.error }) }
  }
  const checked = await validateLocalDirectory(picked.path)
  if (!checked.ok)
    return { ok: false, reason: 'invalid', check: checked.reason, ...('error' in checked && { error: checked.error }) }
  return { ok: true, folder: { path: picked.path, label: picked.basename, isGitRepo: checked.is_git_repo } }
}
