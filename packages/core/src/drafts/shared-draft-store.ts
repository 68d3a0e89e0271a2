import { create, type StateCreator, type StoreApi, type UseBoundStore } from 'zustand'
import { isRecord } from '../lib/is-record.ts'
import { jsonStorage } from '../platform/json-storage.ts'
import { defaultStorage, workspaceKey } from '../platform/storage.ts'
import { getCurrentSlug, registerForWorkspaceRehydration } from '../platform/workspace-identity.ts'
import { registerDraftCleanup } from './draft-cleanup.ts'

/** What is kept, by name. Each part is written, and carried to the other windows, by itself. */
export type DraftParts = Readonly<Record<string, unknown>>

export interface SharedDraftOptions<State> {
  storageKey: string
  /** Each workspace has its own drafts, unless this is false. */
  workspaceScoped?: boolean
  /** The field of the stored document that holds the parts. Without it they are its fields. */
  field?: string
  keep: (state: State) => DraftParts
  /** Takes over parts from storage, of any age or shape. One that is `undefined` is gone. */
  receive: (parts: DraftParts, state: State) => Partial<State>
}

export type SharedDraftStore<State> = UseBoundStore<StoreApi<State>> & {
  /** Stores pending changes at once, for text that is about to lose its only other copy. */
  writeNow: () => void
}

/** Writing on each keystroke would cost more than the typing itself. */
const WRITE_AFTER_MS = 300
/** By then every window has heard that a part was removed. */
const REMOVALS_KEPT_MS = 24 * 60 * 60 * 1000

const storage = jsonStorage<DraftParts>(defaultStorage)
const recordOf = (value: unknown) => (isRecord(value) ? value : {})

/**
 * A store of unsent words, used as a hook or through `getState`. All windows have one storage, and none may write over what another has
 * just kept there: of each part the latest change counts, wherever it was made.
 */
export function createSharedDraftStore<State extends object>(
  creator: StateCreator<State>,
  options: SharedDraftOptions<State>,
): SharedDraftStore<State> {
  const { storageKey, workspaceScoped = true, field, keep, receive } = options
  const store = create<State>()(creator)
  const initial = store.getState()

  /** Where the drafts lie that the store holds. Nowhere without a workspace. */
  let place: string | null = null
  let held = keep(initial)
  /** When each part was last changed. One with a time and no value was removed. */
  let changedAt: Record<string, number> = {}
  let writing: ReturnType<typeof setTimeout> | undefined
  let isReceiving = false

  const set = (state: State) => {
    isReceiving = true
    store.setState(state, true)
    isReceiving = false
    held = keep(state)
  }

  /** Every part has a time, also one that was stored without. */
  const read = (from: string): { parts: DraftParts; times: Record<string, number> } => {
    const stored = recordOf(storage.getItem(from))
    const state = recordOf(stored['state'])
    const [parts, times] = [field === undefined ? state : recordOf(state[field]), recordOf(stored['changedAt'])]
    const names = Object.keys({ ...parts, ...times })
    return { parts, times: Object.fromEntries(names.map((name) => [name, Number(times[name]) || 0])) }
  }

  /** Takes over what other windows have changed later than this one. Answers whether this one has later changes. */
  function catchUp(): boolean {
    const { parts, times } = read(place!)
    const news = Object.keys(times).filter((name) => times[name]! > (changedAt[name] ?? -1))
    for (const name of news) changedAt[name] = times[name]!
    if (news.length > 0) {
      const state = store.getState()
      set({ ...state, ...receive(Object.fromEntries(news.map((name) => [name, parts[name]])), state) })
    }
    return Object.entries(changedAt).some(([name, time]) => time > (times[name] ?? 0))
  }

  function write(): void {
    if (writing === undefined) return
    stopWriting()
    catchUp()
    const oldest = Date.now() - REMOVALS_KEPT_MS
    changedAt = Object.fromEntries(Object.entries(changedAt).filter(([name, time]) => name in held || time > oldest))
    const document = { state: field === undefined ? held : { [field]: held }, version: 0, changedAt }
    storage.setItem(place!, document)
  }

  function stopWriting(): void {
    clearTimeout(writing)
    writing = undefined
  }

  const writeSoon = () => {
    writing ??= setTimeout(write, WRITE_AFTER_MS)
  }

  function reset(): void {
    stopWriting()
    changedAt = {}
    set(initial)
  }

  function open(): void {
    // Typed before the switch, and so for the workspace before it.
    write()
    reset()
    const slug = getCurrentSlug()
    place = workspaceScoped ? slug && workspaceKey(storageKey, slug) : storageKey
    if (place !== null) catchUp()
  }

  store.subscribe((state) => {
    if (isReceiving) return
    const [before, now] = [held, keep(state)]
    held = now
    if (place === null) return
    for (const name of new Set([...Object.keys(before), ...Object.keys(now)])) {
      if (Object.is(before[name], now[name])) continue
      // Two changes within one millisecond are still two.
      changedAt[name] = Math.max(Date.now(), (changedAt[name] ?? 0) + 1)
      writeSoon()
    }
  })

  if (typeof window !== 'undefined') {
    window.addEventListener('storage', ({ key, newValue }) => {
      if (place === null || (key !== place && key !== null)) return
      // Removed as a whole, which only a sign-out does, or the end of the workspace.
      if (newValue === null) reset()
      // Two windows wrote at once, and the other one has not seen what this one had.
      else if (catchUp()) writeSoon()
    })
    window.addEventListener('pagehide', write)
    document.addEventListener('visibilitychange', write)
  }
  if (workspaceScoped) registerForWorkspaceRehydration(open)
  registerDraftCleanup({ storageKey, workspaceScoped, resetInMemory: reset })
  open()
  return Object.assign(store, { writeNow: write })
}
