import { actorValue } from '../issues/filters/actor-value.ts'
import { recordOf } from '../lib/is-record.ts'
import { createSharedDraftStore, type DraftParts } from './shared-draft-store.ts'

export type QuickCreateActorType = 'agent' | 'squad'

interface QuickCreateActor {
  type: QuickCreateActorType
  id: string
}

type ActorCounts = Readonly<Record<string, number>>

interface QuickCreateState {
  /** The agent or squad that was last asked to create an issue. */
  lastActorType: QuickCreateActorType | null
  lastActorId: string | null
  /** How many issues each agent or squad was asked to create, by `actorValue`. */
  actorCreateCounts: ActorCounts
  /** Whether the dialog stays open after creating an issue. */
  keepOpen: boolean

  setLastActor: (type: QuickCreateActorType, id: string) => void
  countActorCreate: (type: QuickCreateActorType, id: string) => void
  setKeepOpen: (keepOpen: boolean) => void
}

/** Choices in the dialog for new issues that are kept for the next issue. */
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
    hasText: () => false,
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

// A function declaration, because the store above calls it while this module is still loading.
function readCounts(stored: unknown): ActorCounts {
  const counts = Object.entries(recordOf(stored))
  return Object.fromEntries(counts.filter((entry): entry is [string, number] => typeof entry[1] === 'number'))
}

/** The most frequently asked actors first. Ties keep the order of `candidates`. */
export const rankFrequentActors = <Actor extends QuickCreateActor>(
  counts: ActorCounts,
  candidates: readonly Actor[],
  limit: number,
): Actor[] =>
  candidates.toSorted((one, other) => (counts[actorValue(other)] ?? 0) - (counts[actorValue(one)] ?? 0)).slice(0, limit)
