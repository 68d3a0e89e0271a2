import { existsSync } from 'node:fs'
import { join } from 'node:path'
import type { RecognizerSpec } from './recognizer-spec.ts'

export type VoiceWorkerRequest = { id: number; spec: RecognizerSpec } & (
  | { type: 'load' }
  | { type: 'transcribe'; samples: Float32Array; sampleRate: number }
)

export type VoiceWorkerResponse = { id: number; ok: true; text?: string } | { id: number; ok: false; error: string }

export interface SpeechProcess {
  post(request: VoiceWorkerRequest): void
  onMessage(listener: (response: VoiceWorkerResponse) => void): void
  onExit(listener: () => void): void
  kill(): void
}

interface VoiceEngineOptions {
  /** The folder with the speech engine's native module and libraries. */
  engineDir: string
  start: (engineDir: string) => SpeechProcess
  idleMs?: number
  requestMs?: number
}

interface Pending {
  resolve: (response: VoiceWorkerResponse) => void
  reject: (error: Error) => void
  timer: NodeJS.Timeout
}

type Without<T, K extends PropertyKey> = T extends unknown ? Omit<T, K> : never

/**
 * Sends requests to the speech process. It starts on demand and keeps its loaded model until it has been idle for a
 * while.
 */
export class VoiceEngine {
  readonly #options: Required<VoiceEngineOptions>
  readonly #pending = new Map<number, Pending>()
  #process: SpeechProcess | undefined
  #lastId = 0
  #idleTimer: NodeJS.Timeout | undefined

  constructor({ idleMs = 300_000, requestMs = 120_000, ...options }: VoiceEngineOptions) {
    this.#options = { idleMs, requestMs, ...options }
  }

  available = (): boolean => existsSync(join(this.#options.engineDir, 'sherpa-onnx.node'))

  /** Loads a model in advance. Failures are ignored: `transcribe` will report them. */
  prepare(spec: RecognizerSpec): void {
    this.#send({ type: 'load', spec }).catch(() => {})
  }

  async transcribe(spec: RecognizerSpec, samples: Float32Array, sampleRate: number): Promise<string> {
    const response = await this.#send({ type: 'transcribe', spec, samples, sampleRate })
    if (!response.ok) throw new Error(response.error)
    return response.text ?? ''
  }

  stop(): void {
    this.#clearIdle()
    const running = this.#process
    this.#process = undefined
    this.#failAll('voice engine stopped')
    running?.kill()
  }

  #send(request: Without<VoiceWorkerRequest, 'id'>): Promise<VoiceWorkerResponse> {
    this.#clearIdle()
    const speech = this.#ensureChild()
    const id = (this.#lastId += 1)
    return new Promise((resolve, reject) => {
      const timer = setTimeout(() => {
        this.#pending.delete(id)
        reject(new Error('voice engine timed out'))
        this.stop()
      }, this.#options.requestMs)
      this.#pending.set(id, { resolve, reject, timer })
      speech.post({ ...request, id })
    })
  }

  #ensureChild(): SpeechProcess {
    if (this.#process) return this.#process
    const started = this.#options.start(this.#options.engineDir)
    this.#process = started
    started.onMessage((response) => {
      const pending = this.#pending.get(response.id)
      if (!pending) return
      this.#pending.delete(response.id)
      clearTimeout(pending.timer)
      pending.resolve(response)
      if (this.#pending.size === 0) this.#scheduleIdle()
    })
    started.onExit(() => {
      // The exit of a process that was stopped must not affect its successor.
      if (this.#process !== started) return
      this.#process = undefined
      this.#clearIdle()
      this.#failAll('voice engine exited')
    })
    return started
  }

  #scheduleIdle(): void {
    this.#clearIdle()
    this.#idleTimer = setTimeout(() => this.stop(), this.#options.idleMs)
  }

  #clearIdle(): void {
    clearTimeout(this.#idleTimer)
  }

  #failAll(message: string): void {
    const all = [...this.#pending.values()]
    this.#pending.clear()
    for (const { timer, reject } of all) {
      clearTimeout(timer)
      reject(new Error(message))
    }
  }
}
