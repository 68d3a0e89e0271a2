import { create, type StateCreator, type StoreApi, type UseBoundStore } from 'zustand'
import { recordOf } from '../lib/is-record.ts'
import { jsonStorage } from '../platform/json-storage.ts'
import { defaultStorage, workspaceKey } from '../platform/storage.ts'
import {
  getCurrentSlug,
  getRequestWorkspace,
  latestSlugOf,
  registerForWorkspaceRehydration,
} from '../platform/workspace-identity.ts'
import { registerDraftCleanup } from './draft-cleanup.ts'

/** The stored parts by name. Each part is saved, and synchronised with other windows, on its own. */
export type DraftParts = Readonly<Record<string, unknown>>

export interface SharedDraftOptions<State> {
  storageKey: string
  /** Whether each workspace has its own drafts. Defaults to true. */
  workspaceScoped?: boolean
  /** The field of the stored document that holds the parts. By default the parts are the document's own fields. */
  field?: string
  keep: (state: State) => DraftParts
  /** Merges parts from storage, which may be outdated or invalid. `undefined` marks a removed part. */
  receive: (parts: DraftParts, state: State) => Partial<State>
  /** Whether the drafts contain something that the person has written. By default every part does. */
  hasText?: (state: State) => boolean
}

export type SharedDraftStore<State> = UseBoundStore<StoreApi<State>> & {
  /** Saves pending changes immediately. Call it before the text's only other copy disappears. */
  writeNow: () => void
  /**
   * Reads a part of the current workspace's drafts. The state lacks them while the page that opens the workspace
   * renders for the first time.
   */
  readPart: (name: string) => unknown
  /**
   * Returns a `getState` that is bound to the current workspace. Use it for drafts that change after a request, because
   * the window can switch to another workspace during the request.
   */
  here: () => () => State
}

interface StoredDrafts {
  parts: DraftParts
  /** When each part was last changed. */
  times: Readonly<Record<string, number>>
}

/** Saves are delayed, because saving on each keystroke would be slower than the typing itself. */
const WRITE_AFTER_MS = 300
/** How long a removal is remembered, so that every window learns of it. */
const REMOVALS_KEPT_MS = 24 * 60 * 60 * 1000

const storage = jsonStorage<DraftParts>(defaultStorage)
/** Tells for each storage key whether the storage was too full for its text, which then exists only in this window. */
export const useUnstoredDrafts = create<Record<string, boolean>>(() => ({}))
/** Returns the current time, or `last + 1` if that is later, so that changes within a millisecond keep their order. */
const laterThan = (last = 0) => Math.max(Date.now(), last + 1)

const changedNames = (before: DraftParts, now: DraftParts) =>
  Object.keys({ ...before, ...now }).filter((name) => !Object.is(before[name], now[name]))

/**
 * A store for unsent text, used as a hook or through `getState`. All windows share one storage, so windows must not
 * overwrite each other: the latest change of each part wins, whichever window made it.
 */
export function createSharedDraftStore<State extends object>(
  creator: StateCreator<State>,
  options: SharedDraftOptions<State>,
): SharedDraftStore<State> {
  const { storageKey, workspaceScoped = true, field, keep, receive } = options
  const { hasText = (state: State) => Object.keys(keep(state)).length > 0 } = options
  const store = create<State>()(creator)
  const initial = store.getState()

  const placeOf = (slug: string | null) => (workspaceScoped ? slug && workspaceKey(storageKey, slug) : storageKey)
  /** The storage key of the current drafts. Null without a workspace. */
  let place: string | null = null
  let held = keep(initial)
  /** When each part was last changed. A part with a time but no value has been removed. */
  let changedAt: Record<string, number> = {}
  let writing: ReturnType<typeof setTimeout> | undefined
  let isReceiving = false

  const set = (state: State) => {
    isReceiving = true
    store.setState(state, true)
    isReceiving = false
    held = keep(state)
  }

  /** Adds a time to parts that were stored without one. */
  const read = (from: string): StoredDrafts => {
    const stored = recordOf(storage.getItem(from))
    const state = recordOf(stored['state'])
    const [parts, times] = [field === undefined ? state : recordOf(state[field]), recordOf(stored['changedAt'])]
    const names = Object.keys({ ...parts, ...times })
    return { parts, times: Object.fromEntries(names.map((name) => [name, Number(times[name]) || 0])) }
  }

  /** Merges newer changes of other windows. Returns whether this window has newer changes itself. */
  function catchUp({ parts, times } = read(place!)): boolean {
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
    const stored = read(place!)
    catchUp(stored)
    const oldest = Date.now() - REMOVALS_KEPT_MS
    changedAt = Object.fromEntries(Object.entries(changedAt).filter(([name, time]) => name in held || time > oldest))
    save(place!, { parts: held, times: changedAt }, stored)
  }

  /**
   * Writes drafts to storage. `stored` is what the storage contains now. Parts whose time hasn't changed are taken from
   * `stored`, because `drafts` lacks the files that another window is still uploading.
   */
  function save(to: string, drafts: StoredDrafts, stored: StoredDrafts): void {
    const { times } = drafts
    const unchanged = Object.entries(stored.parts).filter(([name]) => times[name] === stored.times[name])
    const parts = { ...drafts.parts, ...Object.fromEntries(unchanged) }
    const document = {
      state: field === undefined ? parts : { [field]: parts },
      version: 0,
      changedAt: times,
      hasText: hasText({ ...initial, ...receive(parts, initial) }),
    }
    const isStored = storage.setItem(to, document)
    useUnstoredDrafts.setState({ [to]: !isStored && document.hasText })
  }

  function readPart(name: string): unknown {
    const current = placeOf(getCurrentSlug())
    return current === null || current === place ? held[name] : read(current).parts[name]
  }

  /** Returns a store with the drafts of any workspace. Changes to a workspace that isn't open are saved immediately. */
  function storeOf(slug: string | null): StoreApi<State> {
    const other = placeOf(slug)
    if (other === place) return store
    const otherStore = create<State>()(creator)
    if (other === null) return otherStore
    const stored = read(other)
    const times = { ...stored.times }
    otherStore.setState(receive(stored.parts, initial))
    otherStore.subscribe((state, before) => {
      const [kept, keptBefore] = [keep(state), keep(before)]
      const changed = changedNames(keptBefore, kept)
      for (const name of changed) times[name] = laterThan(times[name])
      if (changed.length > 0) save(other, { parts: kept, times }, stored)
    })
    return otherStore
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
    // Changes that aren't saved yet were made in the previous workspace, so they are stored there before the switch.
    write()
    reset()
    place = placeOf(getCurrentSlug())
    if (place !== null) catchUp()
  }

  store.subscribe((state) => {
    if (isReceiving) return
    const [before, now] = [held, keep(state)]
    held = now
    if (place === null) return
    for (const name of changedNames(before, now)) {
      changedAt[name] = laterThan(changedAt[name])
      writeSoon()
    }
  })

  if (typeof window !== 'undefined') {
    window.addEventListener('storage', ({ key, newValue }) => {
      if (place === null || (key !== place && key !== null)) return
      // Only a sign-out or the end of the workspace removes the whole document.
      if (newValue === null) reset()
      // Two windows saved at the same time, and the other one doesn't have this window's changes.
      else if (catchUp()) writeSoon()
    })
    window.addEventListener('pagehide', write)
    document.addEventListener('visibilitychange', write)
  }
  if (workspaceScoped) registerForWorkspaceRehydration(open)
  registerDraftCleanup({
    storageKey,
    workspaceScoped,
    resetInMemory() {
      reset()
      useUnstoredDrafts.setState({}, true)
    },
    hasText: () => hasText(store.getState()),
  })
  open()
  const here = () => {
    const workspace = getRequestWorkspace()
    return () => storeOf(latestSlugOf(workspace)).getState()
  }
  return Object.assign(store, { writeNow: write, readPart, here })
}
