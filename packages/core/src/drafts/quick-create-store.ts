import { actorValue } from '../issues/filters/actor-value.ts'
import { isRecord } from '../lib/is-record.ts'
import { createSharedDraftStore, type DraftParts } from './shared-draft-store.ts'

export type QuickCreateActorType = 'agent' | 'squad'

interface QuickCreateActor {
  type: QuickCreateActorType
  id: string
}

type ActorCounts = Readonly<Record<string, number>>

interface QuickCreateState {
  /** Who wrote the last issue that was asked for. */
  lastActorType: QuickCreateActorType | null
  lastActorId: string | null
  /** How many issues each has written. */
  actorCreateCounts: ActorCounts
  /** The dialog stays for the next issue. */
  keepOpen: boolean

  setLastActor: (type: QuickCreateActorType, id: string) => void
  countActorCreate: (type: QuickCreateActorType, id: string) => void
  setKeepOpen: (keepOpen: boolean) => void
}

/** What the dialog for new issues remembers from one to the next. */
export const useQuickCreateStore = createSharedDraftStore<QuickCreateState>(
  (set) => ({
    lastActorType: null,
    lastActorId: null,
    actorCreateCounts: {},
    keepOpen: false,
    setLastActor: (lastActorType, lastActorId) => set({ lastActorType, lastActorId }),
    countActorCreate: (type, id) =>
      set(({ actorCreateCounts: counts }) => {
        const key = actorValue({ type, id })
        return { actorCreateCounts: { ...counts, [key]: (counts[key] ?? 0) + 1 } }
      }),
    setKeepOpen: (keepOpen) => set({ keepOpen }),
  }),
  {
    storageKey: 'quorvel_quick_create',
    keep: ({ lastActorType, lastActorId, actorCreateCounts, keepOpen }) => ({
      lastActorType,
      lastActorId,
      actorCreateCounts,
      keepOpen,
    }),
    receive(parts, held) {
      const { lastActorType, lastActorId, actorCreateCounts, keepOpen }: DraftParts = { ...held, ...parts }
      return {
        lastActorType: lastActorType === 'agent' || lastActorType === 'squad' ? lastActorType : null,
        lastActorId: typeof lastActorId === 'string' ? lastActorId : null,
        actorCreateCounts: readCounts(actorCreateCounts),
        keepOpen: keepOpen === true,
      }
    },
  },
)

const readCounts = (stored: unknown): ActorCounts =>
  Object.fromEntries(
    Object.entries(isRecord(stored) ? stored : {}).filter(
      (entry): entry is [string, number] => typeof entry[1] === 'number',
    ),
  )

/** Whom to offer first: those who are asked most, then the others as they come. */
export const rankFrequentActors = <Actor extends QuickCreateActor>(
  counts: ActorCounts,
  candidates: readonly Actor[],
  limit: number,
): Actor[] =>
  candidates.toSorted((one, other) => (counts[actorValue(other)] ?? 0) - (counts[actorValue(one)] ?? 0)).slice(0, limit)
