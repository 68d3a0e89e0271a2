import { api } from '@quorvel/core/api/client.ts'
import type { Endpoints } from '@quorvel/core/api/endpoints.ts'
import type { CollabTicketOptions, DocCollabTicket } from '@quorvel/core/api/endpoints/collab-ticket.ts'
import { warmSocket } from './shared-sockets.ts'

/**
 * The kind of text that is edited live: a document or the description of an issue. The server enables live editing for
 * each kind separately.
 */
export type LiveKind = 'doc' | 'issue'

/**
 * Identifies a live text and its user. The user is included, because tickets are only valid for the user who has
 * requested them.
 */
export interface LiveTarget {
  collabUrl: string
  /** The id of the document or issue. */
  docId: string
  userId: string
  kind?: LiveKind
}

/** After this time in milliseconds, a prefetched response is out of date and is requested again. */
export const LIVE_INFO_MAX_AGE_MS = 30_000

interface LiveInfo {
  at: number
  promise: Promise<DocCollabTicket>
  value?: DocCollabTicket
}

const liveInfos = new Map<string, LiveInfo>()
/** Servers without live editing, with the kind of text. No further tickets are requested for them. */
const liveEditingOff = new Set<string>()
/** Servers with live editing. For these, the connection is opened while the ticket is still being requested. */
const liveEditingOn = new Set<string>()

const liveOffKey = (collabUrl: string, kind: LiveKind) => (kind === 'doc' ? collabUrl : `${kind}\n${collabUrl}`)

export const isLiveEditingOff = (collabUrl: string, kind: LiveKind = 'doc'): boolean =>
  liveEditingOff.has(liveOffKey(collabUrl, kind))

export const infoKey = ({ collabUrl, docId, userId, kind = 'doc' }: LiveTarget): string =>
  [collabUrl, kind === 'doc' ? docId : `${kind}:${docId}`, userId].join('\n')

export const requestTicket = (
  { docId, kind = 'doc' }: Pick<LiveTarget, 'docId' | 'kind'>,
  options?: CollabTicketOptions,
  endpoints: Endpoints = api,
): Promise<DocCollabTicket> =>
  kind === 'issue' ? endpoints.createIssueCollabTicket(docId, options) : endpoints.createDocCollabTicket(docId, options)

/** Requests the ticket together with the saved text, when a text is opened or its link is hovered. */
export function prefetchDocLive(target: LiveTarget): Promise<DocCollabTicket> {
  const { collabUrl, kind = 'doc' } = target
  const key = infoKey(target)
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

/** Returns the response of a recent prefetch. Returns undefined while the request is pending. */
export function peekDocLive(target: LiveTarget): DocCollabTicket | undefined {
  const info = liveInfos.get(infoKey(target))
  return info && Date.now() - info.at < LIVE_INFO_MAX_AGE_MS ? info.value : undefined
}

/**
 * Returns the response of a recent prefetch and removes it, because its text will be out of date for any later session.
 */
export function takeDocLive(target: LiveTarget): DocCollabTicket | undefined {
  const answer = peekDocLive(target)
  liveInfos.delete(infoKey(target))
  return answer?.enabled ? answer : undefined
}
