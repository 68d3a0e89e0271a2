import { randomUUID } from 'node:crypto'
import { mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { VoiceHistoryEntry, VoiceHistoryStatus } from '@quorvel/core/desktop/bridge.ts'
import { isRecord } from '@quorvel/core/lib/is-record.ts'
import { replaceFile } from '../replace-file.ts'

const INDEX = 'history.json'
const RETENTION = 'retention.json'
const MOST_ENTRIES = 1000
const DAY_MS = 86_400_000
const STATUSES: readonly unknown[] = ['transcribing', 'done', 'failed', 'interrupted'] satisfies VoiceHistoryStatus[]

interface StoredVoiceEntry extends VoiceHistoryEntry {
  /** The recording's file name in the store's folder. */
  file: string
  mimeType: string
}

export const isHistoryStatus = (value: unknown): value is VoiceHistoryStatus => STATUSES.includes(value)

const isStoredEntry = (value: unknown): value is StoredVoiceEntry =>
  isRecord(value) &&
  ['id', 'text', 'file', 'mimeType'].every((field) => typeof value[field] === 'string') &&
  ['createdAt', 'durationMs'].every((field) => typeof value[field] === 'number') &&
  isHistoryStatus(value['status']) &&
  !/[/\\]/.test(value['file'] as string)

export const isKeepDays = (value: unknown): value is number | null =>
  value === null || (typeof value === 'number' && Number.isFinite(value) && value >= 0)

const publicEntry = ({ id, createdAt, durationMs, status, text }: StoredVoiceEntry): VoiceHistoryEntry => ({
  id,
  createdAt,
  durationMs,
  status,
  text,
})

export function extensionOf(mimeType: string): string {
  if (mimeType.includes('ogg')) return 'ogg'
  if (/mp4|aac/.test(mimeType)) return 'm4a'
  return mimeType.includes('wav') ? 'wav' : 'webm'
}

async function readJson(path: string): Promise<unknown> {
  try {
    return JSON.parse(await readFile(path, 'utf8'))
  } catch {
    return undefined
  }
}

interface VoiceHistoryOptions {
  folder: string
  onChange: () => void
  now?: () => number
}

/** Keeps dictations on this machine: an audio file for each, and an index with their transcripts, newest first. */
export class VoiceHistoryStore {
  readonly #folder: string
  readonly #onChange: () => void
  readonly #now: () => number
  #entries: StoredVoiceEntry[] = []
  /** Null means no age limit, undefined that none was ever chosen. */
  #keepDays: number | null | undefined

  constructor({ folder, onChange, now = Date.now }: VoiceHistoryOptions) {
    this.#folder = folder
    this.#onChange = onChange
    this.#now = now
  }

  async init(): Promise<void> {
    await mkdir(this.#folder, { recursive: true })
    const index = await readJson(join(this.#folder, INDEX))
    this.#entries = Array.isArray(index) ? index.filter(isStoredEntry) : []
    const retention = await readJson(join(this.#folder, RETENTION))
    if (isRecord(retention) && isKeepDays(retention['keepDays'])) this.#keepDays = retention['keepDays']
    const unfinished = this.#entries.filter(({ status }) => status === 'transcribing')
    for (const entry of unfinished) entry.status = 'interrupted'
    const hasExpired = await this.expire(false)
    if (unfinished.length > 0 || hasExpired) this.#persist()
  }

  list = (): VoiceHistoryEntry[] => this.#entries.map(publicEntry)

  async save(
    audio: Uint8Array,
    mimeType: string,
    durationMs: number,
    keepDays: number | null,
  ): Promise<VoiceHistoryEntry> {
    const id = randomUUID()
    const file = `${id}.${extensionOf(mimeType)}`
    await writeFile(join(this.#folder, file), audio)
    const entry: StoredVoiceEntry = {
      id,
      createdAt: this.#now(),
      durationMs,
      status: 'transcribing',
      text: '',
      file,
      mimeType,
    }
    this.#entries.unshift(entry)
    this.#rememberRetention(keepDays)
    await this.expire(false)
    this.#persist()
    return publicEntry(entry)
  }

  async setRetention(keepDays: number | null): Promise<void> {
    this.#rememberRetention(keepDays)
    await this.expire()
  }

  /** Deletes entries past the retention or beyond the limit. Returns whether there were any. */
  expire(persist = true): Promise<boolean> {
    const keepDays = this.#keepDays ?? Infinity
    const oldest = this.#now() - keepDays * DAY_MS
    return this.#drop(({ createdAt }, index) => keepDays === 0 || createdAt < oldest || index >= MOST_ENTRIES, persist)
  }

  /** Deletes all dictations, and recordings that the index lacks because of a crash between writing the two. */
  async clear(): Promise<void> {
    await this.#drop(() => true)
    const files = await readdir(this.#folder)
    const lost = files.filter((file) => /^[\da-f-]{36}\.(ogg|m4a|wav|webm)$/.test(file) && !this.#has(file))
    await Promise.all(lost.map((file) => rm(join(this.#folder, file), { force: true })))
  }

  async update(id: string, { status, text }: { status: unknown; text?: unknown }): Promise<void> {
    const entry = this.#entries.find((held) => held.id === id)
    if (!entry || !isHistoryStatus(status)) return
    entry.status = status
    if (typeof text === 'string') entry.text = text
    this.#persist()
  }

  async audio(id: string): Promise<{ audio: Uint8Array; mimeType: string } | null> {
    const entry = this.#entries.find((held) => held.id === id)
    if (!entry) return null
    try {
      return { audio: new Uint8Array(await readFile(join(this.#folder, entry.file))), mimeType: entry.mimeType }
    } catch {
      return null
    }
  }

  async remove(id: string): Promise<void> {
    await this.#drop((entry) => entry.id === id)
  }

  #has = (file: string) => this.#entries.some((entry) => entry.file === file)

  #rememberRetention(keepDays: number | null): void {
    if (keepDays === this.#keepDays) return
    this.#keepDays = keepDays
    replaceFile(join(this.#folder, RETENTION), JSON.stringify({ keepDays }))
  }

  async #drop(isDropped: (entry: StoredVoiceEntry, index: number) => boolean, persist = true): Promise<boolean> {
    const dropped = new Set(this.#entries.filter(isDropped))
    if (dropped.size === 0) return false
    this.#entries = this.#entries.filter((entry) => !dropped.has(entry))
    await Promise.all([...dropped].map(({ file }) => rm(join(this.#folder, file), { force: true })))
    if (persist) this.#persist()
    return true
  }

  #persist(): void {
    replaceFile(join(this.#folder, INDEX), JSON.stringify(this.#entries))
    this.#onChange()
  }
}
