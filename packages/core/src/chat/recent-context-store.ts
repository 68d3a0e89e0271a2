import { z } from 'zod'
import { registerDraftCleanup } from '../drafts/draft-cleanup.ts'
import { createDeviceStore } from '../platform/device-store.ts'

const optionalText = z.string().optional().catch(undefined)
const RecentContextSchema = z.object({
  type: z.enum(['issue', 'project']),
  id: z.string(),
  label: z.string(),
  subtitle: optionalText,
  /** The status. Not set for a project. */
  status: optionalText,
  projectStatus: optionalText,
  icon: optionalText,
  /** Milliseconds since the epoch. */
  visitedAt: z.number(),
})
/** A visited issue or project, with everything needed to show it before its record is loaded. */
export type RecentContextEntry = z.infer<typeof RecentContextSchema>
type ContextRef = Pick<RecentContextEntry, 'type' | 'id'>

interface RecentContexts {
  /** The visited issues and projects by workspace id, latest visit first. */
  byWorkspace: Readonly<Record<string, readonly RecentContextEntry[]>>
}

interface RecentContextState extends RecentContexts {
  recordVisit: (workspaceId: string, entry: Omit<RecentContextEntry, 'visitedAt'>) => void
  forgetContext: (workspaceId: string, entry: ContextRef) => void
  /** Removes the entries of all workspaces except these. */
  pruneWorkspaces: (activeWsIds: readonly string[]) => void
}

const STORAGE_KEY = 'quorvel_recent_contexts'
const VERSION = 1
const MAX_RECENT_CONTEXTS = 20
const MAX_WORKSPACES = 50

const none: readonly RecentContextEntry[] = []
const entryKey = ({ type, id }: ContextRef) => `${type}:${id}`
const others = (entries: readonly RecentContextEntry[], entry: ContextRef) =>
  entries.filter((held) => entryKey(held) !== entryKey(entry))

const StoredSchema = z.object({ byWorkspace: z.record(z.string(), z.array(z.unknown()).catch([])) })

/** Parses the stored entries and skips invalid ones. */
function readStored(stored: unknown): RecentContexts['byWorkspace'] {
  const buckets = Object.entries(StoredSchema.safeParse(stored).data?.byWorkspace ?? {}).map(([ws, entries]) => [
    ws,
    entries.flatMap((entry) => RecentContextSchema.safeParse(entry).data ?? []),
  ])
  return Object.fromEntries(buckets.filter(([, entries]) => entries!.length > 0))
}

/** Removes the workspace that hasn't been visited for the longest time if there are too many. */
function withinLimit(byWorkspace: RecentContexts['byWorkspace']): RecentContexts['byWorkspace'] {
  const buckets = Object.entries(byWorkspace)
  if (buckets.length <= MAX_WORKSPACES) return byWorkspace
  const latest = buckets.map(([, entries]) => entries[0]?.visitedAt ?? 0)
  const oldest = latest.indexOf(Math.min(...latest))
  return Object.fromEntries(buckets.filter((_bucket, index) => index !== oldest))
}

/** Recently visited issues and projects, which a chat offers as context. */
export const useRecentContextStore = createDeviceStore<RecentContextState, RecentContexts>(
  (set) => ({
    byWorkspace: {},
    recordVisit: (workspaceId, { type, id, label, subtitle, status, projectStatus, icon }) =>
      set(({ byWorkspace }) => {
        const visit = { type, id, label, subtitle, status, projectStatus, icon, visitedAt: Date.now() }
        const visits = [visit, ...others(byWorkspace[workspaceId] ?? none, visit)].slice(0, MAX_RECENT_CONTEXTS)
        return { byWorkspace: withinLimit({ ...byWorkspace, [workspaceId]: visits }) }
      }),
    forgetContext: (workspaceId, entry) =>
      set((state) => {
        const { [workspaceId]: held = none, ...rest } = state.byWorkspace
        const left = others(held, entry)
        if (left.length === held.length) return state
        return { byWorkspace: left.length > 0 ? { ...state.byWorkspace, [workspaceId]: left } : rest }
      }),
    pruneWorkspaces: (activeWsIds) =>
      set((state) => {
        const buckets = Object.entries(state.byWorkspace)
        const kept = buckets.filter(([workspaceId]) => activeWsIds.includes(workspaceId))
        return kept.length === buckets.length ? state : { byWorkspace: Object.fromEntries(kept) }
      }),
  }),
  {
    name: STORAGE_KEY,
    version: VERSION,
    partialize: ({ byWorkspace }) => ({ byWorkspace }),
    // Data of other versions is discarded.
    migrate: () => ({ byWorkspace: {} }),
    merge: (stored, initial) => ({ ...initial, byWorkspace: readStored(stored) }),
  },
)

// Issue titles must not be visible to the next person who signs in.
registerDraftCleanup({
  storageKey: STORAGE_KEY,
  workspaceScoped: false,
  resetInMemory: () => useRecentContextStore.setState({ byWorkspace: {} }),
})

export const selectRecentContexts =
  (workspaceId: string | null | undefined) =>
  ({ byWorkspace }: RecentContexts): readonly RecentContextEntry[] =>
    (workspaceId && byWorkspace[workspaceId]) || none
