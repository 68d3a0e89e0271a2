import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { holdLiveDoc } from '@quorvel/core/docs/live-docs.ts'
import { useWS } from '@quorvel/core/realtime/ws-context.ts'
import { useEffect, useLayoutEffect, useMemo, useRef, useState, useSyncExternalStore } from 'react'
import type { EditorCollaboration } from '../../editor/extensions/options.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { colorFor } from './collaborators.ts'
import type { DocSession, DocSessionState, SavedCopy } from './doc-session.ts'
import { acquireDocSession, findDocSession, releaseDocSession } from './doc-sessions.ts'
import { editedContent } from './edited-content.ts'
import { isLiveEditingOff, infoKey, peekDocLive, prefetchDocLive, type LiveKind, type LiveTarget } from './live-info.ts'
import { locateCaret } from './locate-caret.ts'

export const CONNECTING_NOTICE_MS = 3000
export const CONNECT_TIMEOUT_MS = 8000

export interface LiveDoc extends Omit<DocSessionState, 'reset'> {
  mode: 'live'
  /** True if connecting takes so long that a notice must be shown. */
  slow: boolean
  collaboration: EditorCollaboration
  /** Changes when a new session is started. Use it as the `key` of the editor. */
  generation: number
  /** Returns the heading above a collaborator's caret. Called with their `key`. */
  locate: (key: number) => string | undefined
  /** Calls the listener after each caret movement. Returns a function that unsubscribes. */
  watchCarets: (listener: () => void) => () => void
}

export interface CarriedText {
  content: string
  /** The last saved version that `content` includes, if known. */
  base: SavedCopy | undefined
}

export type DocCollab =
  /**
   * "solo" means that the text is edited without a session and saved by requests. `carried` is the text that was typed
   * into a session that couldn't connect. The editor must start with it.
   */
  { mode: 'solo'; carried?: CarriedText | undefined } | { mode: 'checking' } | LiveDoc

interface Settled {
  key: string
  mode: DocCollab['mode']
  /** The text's name on the server. */
  document?: string | undefined
  carried?: CarriedText | undefined
}

const IDLE_STATE: DocSessionState = {
  ready: false,
  synced: false,
  connected: false,
  collaborators: [],
  reset: false,
  unsent: false,
}
const idle = { subscribe: () => () => {}, getState: () => IDLE_STATE }

function settle(target: LiveTarget): Settled {
  const key = infoKey(target)
  if (isLiveEditingOff(target.collabUrl, target.kind)) return { key, mode: 'solo' }
  const document = findDocSession(target)?.provider.configuration.name ?? nameIn(peekDocLive(target))
  return document ? { key, mode: 'live', document } : { key, mode: 'checking' }
}
const nameIn = (ticket: ReturnType<typeof peekDocLive>) => (ticket?.enabled ? ticket.document : undefined)

export interface DocCollabOptions {
  kind?: LiveKind
  /** The saved revision. Undefined for descriptions of issues. */
  revision?: number
  contentRevision?: number
  /** False for guests, who can't join live sessions. */
  enabled?: boolean
}

/** Decides whether a text is edited live, and connects its editor. `content` is the saved text. */
export function useDocCollab(
  docId: string,
  content: string,
  { kind = 'doc', revision, contentRevision, enabled = true }: DocCollabOptions = {},
): DocCollab {
  const { collabUrl } = useWS()
  const user = useAuthStore((state) => state.user)
  const userId = user?.id ?? ''
  const target = useMemo(() => ({ collabUrl, docId, userId, kind }), [collabUrl, docId, userId, kind])
  const latest = useLatest(content)

  const [settled, setSettled] = useState(() => settle(target))
  if (settled.key !== infoKey(target)) setSettled(settle(target))
  const { mode, document } = settled
  const isChecking = enabled && userId !== '' && mode === 'checking'
  const liveDocument = enabled && userId !== '' && mode === 'live' ? document : undefined

  useEffect(() => {
    if (!isChecking) return undefined
    let isCurrent = true
    const answer = (next: Omit<Settled, 'key'>) => isCurrent && setSettled({ key: infoKey(target), ...next })
    prefetchDocLive(target).then(
      (ticket) => answer(ticket.enabled ? { mode: 'live', document: ticket.document } : { mode: 'solo' }),
      () => answer({ mode: 'solo' }),
    )
    return () => void (isCurrent = false)
  }, [isChecking, target])

  const [session, setSession] = useState<DocSession>()
  const [resets, setResets] = useState(0)
  const discard = useRef(false)
  const place = useMemo(
    () => (liveDocument ? { target, document: liveDocument, resets } : undefined),
    [target, liveDocument, resets],
  )
  // A layout effect, so that a prefetched text is already in the editor when the page is first painted.
  useLayoutEffect(() => {
    if (!place) return undefined
    discard.current = false
    const joined = acquireDocSession(place.target, place.document)
    const letGo = place.target.kind === 'doc' ? holdLiveDoc(place.target.docId) : undefined
    setSession(joined)
    return () => {
      letGo?.()
      setSession(undefined)
      releaseDocSession(joined, { discard: discard.current })
    }
  }, [place])

  const { subscribe, getState } = session ?? idle
  const state = useSyncExternalStore(subscribe, getState)
  const { reset, synced } = state
  useEffect(() => {
    if (reset) setResets((count) => count + 1)
  }, [reset])

  useEffect(() => {
    if (synced) void session?.mergeLeftEdits()
  }, [session, synced])

  useEffect(
    () => session?.announce({ content, revision, contentRevision }),
    [session, content, revision, contentRevision],
  )

  const [slow, setSlow] = useState(false)
  useEffect(() => {
    if (!session || synced) return undefined
    const notice = setTimeout(setSlow, CONNECTING_NOTICE_MS, true)
    const giveUp = setTimeout(() => {
      discard.current = true
      const edited = editedContent(session, latest.current)
      if (edited !== undefined) session.unsentText.drop()
      setSettled({
        key: session.key,
        mode: 'solo',
        carried: edited === undefined ? undefined : { content: edited, base: session.heldCopy() },
      })
    }, CONNECT_TIMEOUT_MS)
    return () => {
      clearTimeout(notice)
      clearTimeout(giveUp)
      setSlow(false)
    }
  }, [session, synced, latest])

  const name = user?.name || user?.email
  const binding = useMemo(
    () =>
      session && {
        generation: session.id,
        collaboration: {
          document: session.ydoc,
          provider: session.provider,
          user: { name, color: colorFor(userId), id: userId, kind: 'member' },
        },
        locate: (key: number) => locateCaret(session, key),
        watchCarets: session.watchAwareness,
      },
    [session, name, userId],
  )

  if (!enabled) return { mode: 'solo' }
  if (mode === 'solo') return { mode, carried: settled.carried }
  if (!binding || mode === 'checking' || reset) return { mode: 'checking' }
  const { ready, connected, collaborators, unsent } = state
  return { mode, ready, synced, connected, collaborators, unsent, slow, ...binding }
}
