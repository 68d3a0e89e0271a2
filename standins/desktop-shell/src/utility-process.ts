/*
 * Runs a script in a separate Node process and wraps it in an object with events like Electron's.
 * Data given to `postMessage` crosses the IPC channel as `{ data }`, reaches the child through the
 * preloaded `process.parentPort`, and answers come back in the same wrapping, which is removed
 * before `message` is emitted. The child is killed when this process exits.
 */
import { type ChildProcess, fork } from 'node:child_process'
import { Emitter } from './events.ts'

interface Options {
  cwd?: string
  env?: NodeJS.ProcessEnv
  execArgv?: string[]
  serviceName?: string
  stdio?: 'pipe' | 'ignore' | 'inherit'
}

/**
 * Provides `process.parentPort` in the child before its own script runs. As in Electron, messages arrive as events
 * with `data`, and are queued until the first listener is added.
 */
const start = `
  const { EventEmitter } = require('node:events')
  const port = new EventEmitter()
  port.postMessage = (data) => process.send({ data })
  port.start = () => {}
  port.on('newListener', (name) => {
    if (name === 'message' && port.listenerCount(name) === 0)
      process.on('message', (message) => port.emit('message', { data: message.data, ports: [] }))
  })
  process.parentPort = port
`

class UtilityProcess extends Emitter {
  readonly #child: ChildProcess
  readonly stdout
  readonly stderr

  constructor(file: string, args: string[], { cwd, env, execArgv = [], stdio = 'inherit' }: Options) {
    super()
    // A data URL is loaded as an ES module, which has no `require`, so one is created for the
    // script above.
    const preload = `data:text/javascript,${encodeURIComponent(`import { createRequire } from 'node:module'; const require = createRequire('file:///'); ${start}`)}`
    this.#child = fork(file, args, {
      ...(cwd && { cwd }),
      env: env ?? process.env,
      execArgv: [...execArgv, '--import', preload],
      stdio: ['ignore', stdio, stdio, 'ipc'],
      // Allows byte arrays in messages.
      serialization: 'advanced',
    })
    this.stdout = this.#child.stdout
    this.stderr = this.#child.stderr
    this.#child.on('spawn', () => this.emit('spawn'))
    this.#child.on('message', (message) => this.emit('message', (message as { data: unknown }).data))
    this.#child.on('error', (error) => this.emit('error', 'FatalError', error.message, ''))
    // An exit handler can't wait, so the child gets a signal that it can't delay or ignore.
    const stop = () => this.#child.kill('SIGKILL')
    process.once('exit', stop)
    this.#child.on('exit', (code) => {
      process.off('exit', stop)
      // A child ended by a signal has no exit code and is reported with 1.
      this.emit('exit', code ?? 1)
    })
  }
  get pid(): number | undefined {
    // Node keeps `pid` after the end, so the end is derived from these two fields.
    const hasEnded = this.#child.exitCode !== null || this.#child.signalCode !== null
    return hasEnded ? undefined : this.#child.pid
  }
  postMessage(data: unknown): void {
    if (this.#child.connected) this.#child.send({ data })
  }
  kill(): boolean {
    return this.#child.kill()
  }
}

export const utilityProcess = {
  fork: (file: string, args: string[] = [], options: Options = {}) => new UtilityProcess(file, args, options),
}
