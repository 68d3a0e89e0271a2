import { spawn } from 'node:child_process'

export interface RunOptions {
  cwd?: string
  env?: NodeJS.ProcessEnv
  /** In milliseconds. */
  timeLimit?: number
  /** In bytes. */
  outputLimit?: number
}

/**
 * Runs a program and resolves with its standard output. Rejects with an error that contains the command and its error
 * output.
 */
export type RunProgram = (program: string, args: readonly string[], options?: RunOptions) => Promise<string>

/**
 * How long to wait for the output to close after the program has exited. A background process that it started may
 * keep it open.
 */
export const outputPatience = 500
const longestComplaint = 4000

/** Never uses a shell, so that no argument is interpreted as a command. */
export const runProgram: RunProgram = (program, args, { cwd, env, timeLimit, outputLimit = Infinity } = {}) =>
  new Promise((resolve, reject) => {
    const child = spawn(program, args, { cwd, env, stdio: ['ignore', 'pipe', 'pipe'], windowsHide: true })
    const output: Buffer[] = []
    let size = 0
    let complaint = ''
    let problem = ''
    const stop = (reason: string) => {
      problem ||= reason
      child.kill('SIGKILL')
    }
    const timer =
      timeLimit === undefined
        ? undefined
        : setTimeout(() => stop(`no answer within ${Math.round(timeLimit / 1000)} s`), timeLimit)
    child.stdout.on('data', (part: Buffer) => {
      size += part.length
      if (size > outputLimit) stop('too much output')
      else output.push(part)
    })
    child.stderr.setEncoding('utf8').on('data', (text: string) => {
      complaint = (complaint + text).slice(-longestComplaint)
    })

    let isSettled = false
    const settle = (code: number | null) => {
      if (isSettled) return
      isSettled = true
      clearTimeout(timer)
      child.stdout.destroy()
      child.stderr.destroy()
      if (code === 0 && !problem) resolve(Buffer.concat(output).toString('utf8'))
      else
        reject(
          new Error(
            `Command failed: ${[program, ...args].join(' ')}\n${problem || complaint.trim() || `exit code ${code}`}`,
          ),
        )
    }
    child.once('error', (error) => {
      problem ||= error.message
      settle(null)
    })
    child.once('close', settle)
    child.once('exit', (code) => setTimeout(settle, outputPatience, code))
  })
