import { Hocuspocus } from '@hocuspocus/server'
import { applyUpdate, type Doc } from 'yjs'
import type { Call } from '../engine/call.ts'
import type { Store } from '../engine/store.ts'
import type { SocketDoor } from '../engine/upgrades.ts'
import { type Admission, readTicket, writerOf } from './co-editing-ticket.ts'
import { findLiveText, type StoreLiveText } from './live-text.ts'
import { epochOf, keepSharedText, markdownOf, registerLiveTexts, sharedText } from './shared-texts.ts'

/** What is typed is stored this soon, for searches, histories and readers. */
const saveAfter = 1000
const checkEvery = 25_000

/** The page answers by asking for a new ticket, and learns there whether it may go on. */
const reauthenticate = { code: 4401, reason: 'reauthenticate' }
/** The page gives its text up and loads the new one: merging the two would double every word. */
const reset = { code: 4205, reason: 'document-reset' }

class Refused extends Error {
  readonly reason = 'permission-denied'
}

/** Somebody who has joined a text. */
interface Writer {
  admission: Admission
  /** In whose name their words are stored. */
  call: Call
  /** Of the text that their page holds, if it holds one. */
  epoch: string | undefined
}

interface Unsaved {
  text: Doc
  by: Call
  timer: ReturnType<typeof setTimeout>
}

/** Where several people write one text at once. */
export function serveCoEditing(
  store: Store,
  storeText: StoreLiveText,
  onDefect: (error: unknown, request: string) => void,
): { door: SocketDoor; stop: () => void } {
  const unsaved = new Map<string, Unsaved>()

  async function admit({ token, documentName }: { token: string; documentName: string }): Promise<Writer> {
    const { ticket, epoch } = readToken(token)
    const admission = readTicket(store, ticket)
    const call = admission?.name === documentName && writerOf(store, admission)
    if (!admission || !call) throw new Refused()
    return { admission, call, epoch }
  }

  function save(name: string): void {
    const waiting = unsaved.get(name)
    if (!waiting) return
    clearTimeout(waiting.timer)
    unsaved.delete(name)
    const { text, by } = waiting
    store.commit(() => {
      if (!findLiveText(store, name)) return
      keepSharedText(store, name, text)
      storeText(by, name, markdownOf(text))
    })
  }

  const hocuspocus = new Hocuspocus({
    quiet: true,
    // Its own storing is not used: it would not know of texts that are saved as a whole meanwhile.
    debounce: 0,
    onAuthenticate: admit,
    onTokenSync: admit,
    onLoadDocument: async ({ document, documentName }) => {
      const held = findLiveText(store, documentName)
      if (!held) throw new Refused()
      applyUpdate(document, sharedText(store, held))
    },
    beforeHandleMessage: ({ connection, context, document }) => {
      const { epoch } = context as Writer
      if (epoch === undefined || epoch === epochOf(document)) return Promise.resolve()
      connection.close(reset)
      // Never resolves, so that the message is not handled.
      return new Promise(() => {})
    },
    onChange: async ({ document, documentName, context }) => {
      const { call } = context as Partial<Writer>
      // Absent for a text that was saved as a whole: it is stored already.
      if (!call || hocuspocus.documents.get(documentName) !== document) return
      const timer =
        unsaved.get(documentName)?.timer ??
        setTimeout(() => {
          try {
            save(documentName)
          } catch (error) {
            onDefect(error, 'Storing a text that is written together')
          }
        }, saveAfter)
      unsaved.set(documentName, { text: document, by: call, timer })
    },
    beforeUnloadDocument: async ({ documentName }) => save(documentName),
  })
  registerLiveTexts(store, {
    find: (name) => hocuspocus.documents.get(name),
    save,
    reset(name) {
      const document = hocuspocus.documents.get(name)
      // Before its writers return, who would find it there otherwise.
      hocuspocus.documents.delete(name)
      for (const connection of document?.getConnections() ?? []) connection.close(reset)
    },
  })

  function checkWriters(): void {
    for (const document of hocuspocus.documents.values())
      for (const connection of document.getConnections()) {
        const { admission } = connection.context as Writer
        if (!writerOf(store, admission)) connection.close(reauthenticate)
      }
  }
  const stopListening = store.onAnnounced((news) => {
    if (news.some(({ type }) => /^(member|workspace):|^(doc|issue):deleted$/.test(type))) checkWriters()
  })
  const checks = setInterval(checkWriters, checkEvery)

  return {
    door: {
      maxPayload: 64 * 1024 * 1024,
      welcome: (socket, request) => hocuspocus.handleConnection(socket, request),
    },
    stop() {
      stopListening()
      clearInterval(checks)
      for (const name of unsaved.keys()) save(name)
    },
  }
}

function readToken(token: string): { ticket: string; epoch: string | undefined } {
  const { ticket, epoch } = parsed(token)
  return {
    ticket: typeof ticket === 'string' ? ticket : '',
    epoch: typeof epoch === 'string' ? epoch : undefined,
  }
}

function parsed(token: string): { ticket?: unknown; epoch?: unknown } {
  try {
    return (JSON.parse(token) ?? {}) as { ticket?: unknown; epoch?: unknown }
  } catch {
    return {}
  }
}
