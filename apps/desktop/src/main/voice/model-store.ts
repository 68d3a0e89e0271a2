import { once } from 'node:events'
import { createWriteStream } from 'node:fs'
import { mkdir, readFile, rename, rm, stat, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { finished } from 'node:stream/promises'
import type { VoiceModelState } from '@quorvel/core/desktop/bridge.ts'
import { messageOf } from '@quorvel/core/lib/message-of.ts'
import { sha256OfFile } from '../sha256-of-file.ts'
import { MODEL_MIRRORS, modelSize, type VoiceModel, type VoiceModelFile } from './catalog.ts'

const PROGRESS_INTERVAL_MS = 200
const MARKER = 'model.json'

interface Download {
  cancellation: AbortController
  /** Bytes on disk by file name. */
  received: Map<string, number>
}

export interface ModelStoreOptions {
  root: string
  fetch: (address: string, options: { headers: Record<string, string>; signal: AbortSignal }) => Promise<Response>
  onChange: () => void
  catalog: readonly VoiceModel[]
  mirrors?: readonly string[]
}

const sizeOf = (path: string) =>
  stat(path).then(
    ({ size }) => size,
    () => 0,
  )

/** Downloads, checks and removes speech models. An interrupted download resumes from the bytes already on disk. */
export class ModelStore {
  readonly #root: string
  readonly #fetch: ModelStoreOptions['fetch']
  readonly #onChange: () => void
  readonly #catalog: readonly VoiceModel[]
  readonly #mirrors: readonly string[]
  readonly #installed = new Set<string>()
  readonly #downloads = new Map<string, Download>()
  readonly #errors = new Map<string, string>()
  #lastProgress = 0

  constructor({ root, fetch, onChange, catalog, mirrors = MODEL_MIRRORS }: ModelStoreOptions) {
    this.#root = root
    this.#fetch = fetch
    this.#onChange = onChange
    this.#catalog = catalog
    this.#mirrors = mirrors
  }

  /** Reads which models are installed. */
  async init(): Promise<void> {
    await Promise.all(
      this.#catalog.map(async ({ id, revision }) => {
        try {
          const marker = JSON.parse(await readFile(join(this.modelDir(id), MARKER), 'utf8')) as { revision?: unknown }
          if (marker.revision === revision) this.#installed.add(id)
        } catch {
          // No readable marker: the model isn't installed.
        }
      }),
    )
  }

  findVoiceModel = (id: unknown): VoiceModel | undefined => this.#catalog.find((model) => model.id === id)
  modelDir = (id: string): string => join(this.#root, id)
  isReady = (id: string): boolean => this.#installed.has(id)

  list(): VoiceModelState[] {
    return this.#catalog.map((model) => {
      const { id, name, author, licenseUrl, languages, languageHint, highlight } = model
      const download = this.#downloads.get(id)
      const error = this.#errors.get(id)
      return {
        id,
        name,
        author,
        licenseUrl,
        languages: [...languages],
        languageHint,
        ...(highlight && { highlight }),
        sizeBytes: modelSize(model),
        status: download ? 'downloading' : this.isReady(id) ? 'ready' : 'absent',
        receivedBytes: download ? [...download.received.values()].reduce((sum, bytes) => sum + bytes, 0) : 0,
        ...(error !== undefined && { error }),
      }
    })
  }

  /** Resolves when the download has ended in any way. A failure is reported by `list`. */
  async download(id: string): Promise<void> {
    const model = this.findVoiceModel(id)
    if (!model || this.isReady(id) || this.#downloads.has(id)) return
    const download: Download = { cancellation: new AbortController(), received: new Map() }
    this.#downloads.set(id, download)
    this.#errors.delete(id)
    this.#onChange()
    const partial = join(this.#root, '.partial', id)
    try {
      for (const { name } of model.files) {
        const path = join(partial, name)
        await mkdir(dirname(path), { recursive: true })
        download.received.set(name, await sizeOf(path))
      }
      for (const file of model.files) await this.#fetchFile(model, file, join(partial, file.name), download)
      download.cancellation.signal.throwIfAborted()
      await rm(this.modelDir(id), { recursive: true, force: true })
      await rename(partial, this.modelDir(id))
      await writeFile(join(this.modelDir(id), MARKER), JSON.stringify({ id, revision: model.revision }))
      this.#installed.add(id)
    } catch (error) {
      if (download.cancellation.signal.aborted) await rm(partial, { recursive: true, force: true }).catch(() => {})
      else this.#errors.set(id, messageOf(error))
    } finally {
      this.#downloads.delete(id)
      this.#onChange()
    }
  }

  cancel(id: string): void {
    this.#downloads.get(id)?.cancellation.abort()
  }

  async remove(id: string): Promise<void> {
    this.cancel(id)
    this.#installed.delete(id)
    this.#errors.delete(id)
    await rm(this.modelDir(id), { recursive: true, force: true })
    this.#onChange()
  }

  async #fetchFile(model: VoiceModel, file: VoiceModelFile, path: string, download: Download): Promise<void> {
    const mirrors = model.mirrors ?? this.#mirrors
    let failure: unknown
    for (const mirror of mirrors) {
      let onHand = await sizeOf(path)
      if (onHand > file.size) {
        await rm(path, { force: true })
        onHand = 0
      }
      if (onHand === file.size) break
      try {
        await this.#fetchRest(
          `${mirror}/${model.repo}/resolve/${model.revision}/${file.name}`,
          file,
          path,
          onHand,
          download,
        )
        break
      } catch (error) {
        if (download.cancellation.signal.aborted) throw error
        failure = error
      }
    }
    if ((await sizeOf(path)) !== file.size) throw failure ?? new Error(`${file.name} is incomplete`)
    if ((await sha256OfFile(path)) === file.sha256) return
    await rm(path, { force: true })
    download.received.set(file.name, 0)
    throw new Error(`${file.name} failed its checksum`)
  }

  async #fetchRest(address: string, file: VoiceModelFile, path: string, onHand: number, download: Download) {
    const { signal } = download.cancellation
    const headers: Record<string, string> = onHand > 0 ? { Range: `bytes=${onHand}-` } : {}
    const { ok, status, body } = await this.#fetch(address, { headers, signal })
    if (!ok || !body) throw new Error(`HTTP ${status} from ${new URL(address).host}`)
    // The server continues the file only with status 206. With any other one it sends the whole file.
    let received = status === 206 ? onHand : 0
    download.received.set(file.name, received)
    const output = createWriteStream(path, { flags: received > 0 ? 'a' : 'w' })
    const closed = finished(output)
    closed.catch(() => {})
    try {
      for await (const chunk of body as unknown as AsyncIterable<Uint8Array>) {
        signal.throwIfAborted()
        if (!output.write(chunk)) await Promise.race([once(output, 'drain'), closed])
        received += chunk.byteLength
        download.received.set(file.name, received)
        this.#reportProgress()
      }
    } finally {
      output.end()
      await closed
    }
    if (received !== file.size) throw new Error(`${file.name} ended early`)
  }

  #reportProgress(): void {
    const now = Date.now()
    if (now - this.#lastProgress < PROGRESS_INTERVAL_MS) return
    this.#lastProgress = now
    this.#onChange()
  }
}
