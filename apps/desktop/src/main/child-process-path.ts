import { spawn } from 'node:child_process'
import { homedir } from 'node:os'
import { delimiter, join } from 'node:path'
import { outputPatience } from './run-program.ts'

const patience = 5_000

/** Appends the folders, so that those from the login shell keep their precedence. */
export function appendMissingPathDirs(
  currentPath: string,
  fallbackDirs: readonly string[],
  separator: string = ':',
): string {
  const present = currentPath.split(separator).filter(Boolean)
  return [...present, ...fallbackDirs.filter((folder) => !present.includes(folder))].join(separator)
}

/**
 * Gives child processes the PATH of the user's login shell: an application started from a dock or menu gets only a
 * minimal one. The shell can take a second, so windows don't wait for it. The promise resolves once PATH is set, and
 * never rejects.
 */
export async function adoptLoginShellPath(): Promise<void> {
  if (process.platform === 'win32') return
  const withFallbacks = (path: string) =>
    appendMissingPathDirs(path, ['/opt/homebrew/bin', '/usr/local/bin', join(homedir(), '.local/bin')], delimiter)
  process.env['PATH'] = withFallbacks(process.env['PATH'] ?? '')
  const path = await askLoginShell(process.env['SHELL'] || '/bin/sh')
  if (path) process.env['PATH'] = withFallbacks(path)
}

function askLoginShell(shell: string): Promise<string | undefined> {
  const mark = '__path_follows__'
  return new Promise((resolve) => {
    // Detached into a session of its own: an interactive shell would otherwise take over the terminal that started the
    // application.
    const child = spawn(shell, ['-ilc', `echo ${mark}; /usr/bin/env; exit`], {
      detached: true,
      stdio: ['ignore', 'pipe', 'ignore'],
    })
    let output = ''
    const stop = () => void child.kill('SIGKILL')
    const timer = setTimeout(stop, patience)
    process.once('exit', stop)
    child.stdout.setEncoding('utf8').on('data', (text: string) => (output += text))
    const end = () => {
      clearTimeout(timer)
      process.off('exit', stop)
      // The shell's start-up files may print anything before the mark.
      resolve(/^PATH=(.+)$/m.exec(output.split(`${mark}\n`)[1] ?? '')?.[1])
    }
    child.once('error', end)
    // `close` is emitted only when the shell's output has ended. A background process started by the shell's start-up
    // file can keep the output open for ever, so the output is destroyed soon after the shell itself has exited.
    child.once('exit', () => setTimeout(() => child.stdout.destroy(), outputPatience))
    child.once('close', end)
  })
}
