import { api } from '@quorvel/core/api/client.ts'
import type { CollabTicketOptions, DocCollabTicket } from '@quorvel/core/api/endpoints/collab-ticket.ts'
import { warmSocket } from './shared-sockets.ts'

/** What is written live: a document, or the description of an issue. The server turns each on by itself. */
export type LiveKind = 'doc' | 'issue'

/** One text on one server, as one person opens it: a ticket admits nobody else. */
export interface LiveTarget {
  collabUrl: string
  /** Of the document, or of the issue. */
  docId: string
  userId: string
  kind?: LiveKind
}

/** So long an answer may start a session. */
export const LIVE_INFO_MAX_AGE_MS = 30_000

interface LiveInfo {
  at: number
  promise: Promise<DocCollabTicket>
  value?: DocCollabTicket
}

const liveInfos = new Map<string, LiveInfo>()
/** Where the server has said that live editing is off. Nobody asks again for other texts there. */
const liveEditingOff = new Set<string>()
/** Where it has said that it is on: there the socket opens before the next answer is in. */
const liveEditingOn = new Set<string>()

const liveOffKey = (collabUrl: string, kind: LiveKind) => (kind === 'doc' ? collabUrl : `${kind}\n${collabUrl}`)

export const isLiveEditingOff = (collabUrl: string, kind: LiveKind = 'doc'): boolean =>
  liveEditingOff.has(liveOffKey(collabUrl, kind))

export const keyOf = ({ collabUrl, docId, userId, kind = 'doc' }: LiveTarget): string =>
  [collabUrl, kind === 'doc' ? docId : `${kind}:${docId}`, userId].join('\n')

export const requestTicket = (
  { docId, kind = 'doc' }: Pick<LiveTarget, 'docId' | 'kind'>,
  options?: CollabTicketOptions,
): Promise<DocCollabTicket> =>
  kind === 'issue' ? api.createIssueCollabTicket(docId, options) : api.createDocCollabTicket(docId, options)

/** Asks for ticket and saved text at once, when a text is opened or about to be. */
export function prefetchDocLive(target: LiveTarget): Promise<DocCollabTicket> {
  const { collabUrl, kind = 'doc' } = target
  const key = keyOf(target)
  const held = liveInfos.get(key)
  if (held && Date.now() - held.at < LIVE_INFO_MAX_AGE_MS) return held.promise

  const forget = () => {
    if (liveInfos.get(key) === info) liveInfos.delete(key)
  }
  const ask = async () => {
    try {
      const answer = await requestTicket(target, { state: true })
      info.value = answer
      learn(collabUrl, kind, answer.enabled)
      return answer
    } catch (error) {
      forget()
      throw error
    }
  }
  const info: LiveInfo = { at: Date.now(), promise: Promise.resolve().then(ask) }
  liveInfos.set(key, info)
  setTimeout(forget, LIVE_INFO_MAX_AGE_MS)
  if (liveEditingOn.has(collabUrl)) warmSocket(collabUrl)
  return info.promise
}

function learn(collabUrl: string, kind: LiveKind, isOn: boolean): void {
  const offKey = liveOffKey(collabUrl, kind)
  if (!isOn) {
    liveEditingOff.add(offKey)
    if (kind === 'doc') liveEditingOn.delete(collabUrl)
    return
  }
  liveEditingOff.delete(offKey)
  if (!liveEditingOn.has(collabUrl)) warmSocket(collabUrl)
  liveEditingOn.add(collabUrl)
}

/** The answer of a recent prefetch, once it is there. */
export function peekDocLive(target: LiveTarget): DocCollabTicket | undefined {
  const info = liveInfos.get(keyOf(target))
  return info && Date.now() - info.at < LIVE_INFO_MAX_AGE_MS ? info.value : undefined
}

/** Hands the answer to one session. The next one would start from a text that is out of date by then. */
export function takeDocLive(target: LiveTarget): DocCollabTicket | undefined {
  const answer = peekDocLive(target)
  liveInfos.delete(keyOf(target))
  return answer?.enabled ? answer : undefined
}
