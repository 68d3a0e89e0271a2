import { create } from 'zustand'
import { omit } from '../lib/omit.ts'
import type { InboxFilters } from './filters/inbox-filters.ts'
import type { InboxItem } from '../types/inbox.ts'

export type InboxTab = 'inbox' | 'snoozed' | 'archived'
type Direction = 'next' | 'prev'
type ByWorkspace<Value> = Readonly<Record<string, Value>>

/** The open notification's row as it was last shown in a list. */
export interface HeldInboxRow {
  key: string
  item: InboxItem
  index: number
  /** The filters object with which the list showed the row. Compared by identity. */
  filters: InboxFilters
}

/** The action that removed the open row from the inbox, and the data for undoing it. */
export type InboxClearedEntry = {
  key: string | null
  /** In milliseconds. */
  clearedAt: number
} & (
  | ({ kind: 'archived' } & ClearedRow)
  | ({ kind: 'snoozed'; until: string; wasRead: boolean } & ClearedRow)
  | ({ kind: 'unsubscribed'; issueId: string; undoable: boolean } & ClearedRow)
  | { kind: 'batch_archived'; count: number; itemIds: string[] }
)

interface ClearedRow {
  itemId: string
  label: string
  href: string
}

interface InboxSelection {
  lastResolvedKeyByWorkspace: ByWorkspace<string>
  /** The tab of the work panel's inbox section. */
  sectionTabByWorkspace: ByWorkspace<InboxTab>
  /** The page URL from which the section's tab was last updated. */
  sectionTabSyncedUrlByWorkspace: ByWorkspace<string>
  /** The last move between rows, for its animation. `targetKey` is empty if no row was left to open. */
  transitionByWorkspace: ByWorkspace<{ targetKey: string; direction: Direction; at: number }>
  /** A request to scroll the opened issue to the comment that its notification is about. */
  landing: { issueId: string; token: number; landed: boolean } | null
  /** The last known rows of open notifications. The key is the workspace id, a colon and the list's name. */
  heldRows: Readonly<Record<string, HeldInboxRow>>
  /** The row that the reader archived, snoozed or left on purpose. It isn't kept in the list. */
  leftRowKeyByWorkspace: ByWorkspace<string>
  /** The row that an undo has restored. Until the next navigation, it stays visible even if only unread rows are shown. */
  returnedRowKeyByWorkspace: ByWorkspace<string>
  lastClearedByWorkspace: ByWorkspace<InboxClearedEntry>
  /** The open notification that the reader marked as unread, so that it isn't marked as read again automatically. */
  manualUnreadIdByWorkspace: ByWorkspace<string>
}

interface InboxSelectionActions {
  rememberResolvedKey: (ws: string, key: string) => void
  setSectionTab: (ws: string, tab: InboxTab, syncedUrl?: string) => void
  clearSectionTabSync: (ws: string) => void
  recordTransition: (ws: string, targetKey: string, direction: Direction) => void
  /** Returns the direction in which this row was reached. Only once, and only right after the move. */
  consumeTransition: (ws: string, key: string) => Direction | null
  requestLanding: (issueId: string) => void
  completeLanding: (token: number) => void
  holdRow: (ws: string, list: string, row: HeldInboxRow) => void
  dropRow: (ws: string, list: string) => void
  leaveRow: (ws: string, key: string) => void
  returnRow: (ws: string, key: string) => void
  /** Removes rows whose issues were deleted. */
  forgetRows: (ws: string, keys: readonly string[]) => void
  /** Removes all rows that are no longer open anywhere. */
  releaseRows: (ws: string, openKeys: readonly string[]) => void
  recordLastCleared: (ws: string, entry: InboxClearedEntry) => void
  clearLastCleared: (ws: string, matchKey?: string) => void
  markManualUnread: (ws: string, itemId: string) => void
  clearManualUnread: (ws: string, itemId?: string) => void
}

/** After this time, rendering the row no longer triggers the animation. */
export const INBOX_TRANSITION_TTL_MS = 1000

const without = <Value>(map: ByWorkspace<Value>, ws: string) => omit(map, [ws]) as ByWorkspace<Value>

/** Removes the workspace's held rows for which `isReleased` returns true. Returns the same record if there are none. */
function releaseHeld(held: InboxSelection['heldRows'], ws: string, isReleased: (key: string) => boolean) {
  const kept = Object.entries(held).filter(([place, { key }]) => !place.startsWith(`${ws}:`) || !isReleased(key))
  return kept.length === Object.keys(held).length ? held : Object.fromEntries(kept)
}

/**
 * The reader's position in each workspace's inbox. Actions that change nothing return the same state, so that no
 * component rerenders.
 */
export const useInboxSelectionStore = create<InboxSelection & InboxSelectionActions>()((set, get) => {
  const put = (field: 'lastResolvedKeyByWorkspace' | 'manualUnreadIdByWorkspace', ws: string, value: string) =>
    set((state) => (state[field][ws] === value ? state : { [field]: { ...state[field], [ws]: value } }))

  /** Removes the workspace's rows with these keys from the held rows and from the rows that were left or restored. */
  const withoutRows = (
    state: InboxSelection,
    ws: string,
    isGone: (key: string) => boolean,
  ): Partial<InboxSelection> => {
    const heldRows = releaseHeld(state.heldRows, ws, isGone)
    const { leftRowKeyByWorkspace: left, returnedRowKeyByWorkspace: returned } = state
    return {
      ...(heldRows !== state.heldRows && { heldRows }),
      ...(left[ws] !== undefined && isGone(left[ws]) && { leftRowKeyByWorkspace: without(left, ws) }),
      ...(returned[ws] !== undefined && isGone(returned[ws]) && { returnedRowKeyByWorkspace: without(returned, ws) }),
    }
  }
  /** Applies a change, and keeps the state's identity if the change is empty. */
  const apply = (change: (state: InboxSelection) => Partial<InboxSelection>) =>
    set((state) => {
      const next = change(state)
      return Object.keys(next).length > 0 ? next : state
    })

  return {
    lastResolvedKeyByWorkspace: {},
    sectionTabByWorkspace: {},
    sectionTabSyncedUrlByWorkspace: {},
    transitionByWorkspace: {},
    landing: null,
    heldRows: {},
    leftRowKeyByWorkspace: {},
    returnedRowKeyByWorkspace: {},
    lastClearedByWorkspace: {},
    manualUnreadIdByWorkspace: {},

    rememberResolvedKey: (ws, key) => put('lastResolvedKeyByWorkspace', ws, key),
    setSectionTab: (ws, tab, syncedUrl) =>
      apply(({ sectionTabByWorkspace: tabs, sectionTabSyncedUrlByWorkspace: urls }) => ({
        ...((tabs[ws] ?? 'inbox') !== tab && { sectionTabByWorkspace: { ...tabs, [ws]: tab } }),
        ...(syncedUrl !== undefined &&
          urls[ws] !== syncedUrl && { sectionTabSyncedUrlByWorkspace: { ...urls, [ws]: syncedUrl } }),
      })),
    clearSectionTabSync: (ws) =>
      apply(({ sectionTabSyncedUrlByWorkspace: urls }) =>
        ws in urls ? { sectionTabSyncedUrlByWorkspace: without(urls, ws) } : {},
      ),

    recordTransition: (ws, targetKey, direction) =>
      set(({ transitionByWorkspace: moves }) => ({
        transitionByWorkspace: { ...moves, [ws]: { targetKey, direction, at: Date.now() } },
      })),
    consumeTransition(ws, key) {
      const moves = get().transitionByWorkspace
      const move = moves[ws]
      if (move?.targetKey !== key) return null
      set({ transitionByWorkspace: without(moves, ws) })
      return Date.now() - move.at <= INBOX_TRANSITION_TTL_MS ? move.direction : null
    },
    requestLanding: (issueId) =>
      set(({ landing }) => ({ landing: { issueId, token: (landing?.token ?? 0) + 1, landed: false } })),
    completeLanding: (token) =>
      apply(({ landing }) =>
        landing?.token === token && !landing.landed ? { landing: { ...landing, landed: true } } : {},
      ),

    holdRow: (ws, list, row) =>
      apply(({ heldRows, leftRowKeyByWorkspace }) => {
        const place = `${ws}:${list}`
        const held = heldRows[place]
        const fields = ['key', 'item', 'index', 'filters'] as const
        const isHeld = held !== undefined && fields.every((field) => held[field] === row[field])
        return isHeld || leftRowKeyByWorkspace[ws] === row.key ? {} : { heldRows: { ...heldRows, [place]: row } }
      }),
    dropRow: (ws, list) =>
      apply(({ heldRows }) => (`${ws}:${list}` in heldRows ? { heldRows: omit(heldRows, [`${ws}:${list}`]) } : {})),
    leaveRow: (ws, key) =>
      set(({ heldRows, leftRowKeyByWorkspace }) => ({
        leftRowKeyByWorkspace: { ...leftRowKeyByWorkspace, [ws]: key },
        heldRows: releaseHeld(heldRows, ws, (held) => held === key),
      })),
    returnRow: (ws, key) =>
      set(({ leftRowKeyByWorkspace: left, returnedRowKeyByWorkspace: returned }) => ({
        leftRowKeyByWorkspace: left[ws] === key ? without(left, ws) : left,
        returnedRowKeyByWorkspace: { ...returned, [ws]: key },
      })),
    forgetRows: (ws, keys) =>
      apply((state) => {
        const cleared = state.lastClearedByWorkspace
        const clearedKey = cleared[ws]?.key
        return {
          ...withoutRows(state, ws, (key) => keys.includes(key)),
          ...(clearedKey && keys.includes(clearedKey) && { lastClearedByWorkspace: without(cleared, ws) }),
        }
      }),
    releaseRows: (ws, openKeys) => apply((state) => withoutRows(state, ws, (key) => !openKeys.includes(key))),

    recordLastCleared: (ws, entry) =>
      set(({ lastClearedByWorkspace }) => ({ lastClearedByWorkspace: { ...lastClearedByWorkspace, [ws]: entry } })),
    clearLastCleared: (ws, matchKey) =>
      apply(({ lastClearedByWorkspace: cleared }) =>
        cleared[ws] && (matchKey === undefined || cleared[ws].key === matchKey)
          ? { lastClearedByWorkspace: without(cleared, ws) }
          : {},
      ),
    markManualUnread: (ws, itemId) => put('manualUnreadIdByWorkspace', ws, itemId),
    clearManualUnread: (ws, itemId) =>
      apply(({ manualUnreadIdByWorkspace: unread }) =>
        unread[ws] !== undefined && (itemId === undefined || unread[ws] === itemId)
          ? { manualUnreadIdByWorkspace: without(unread, ws) }
          : {},
      ),
  }
})
