import { Hocuspocus } from '@hocuspocus/server'
import { applyUpdate, type Doc } from 'yjs'
import type { Call } from '../engine/call.ts'
import { Refusal } from '../engine/refusal.ts'
import type { Store } from '../engine/store.ts'
import type { SocketDoor } from '../engine/upgrades.ts'
import { type Admission, readTicket, writerOf } from './co-editing-ticket.ts'
import { findLiveText, type StoreLiveText } from './live-text.ts'
import { epochOf, keepSharedText, markdownOf, registerLiveTexts, sharedText } from './shared-texts.ts'

/** How long edits are collected before they are saved, in milliseconds. */
const saveAfter = 1000
const checkEvery = 25_000

/** Makes the client request a new ticket. The server refuses it if the person has lost access. */
const reauthenticate = { code: 4401, reason: 'reauthenticate' }
/** Makes the client load the text again. Merging its old shared text with the new one would double the text. */
const reset = { code: 4205, reason: 'document-reset' }

class Refused extends Error {
  readonly reason = 'permission-denied'
}

interface Writer {
  admission: Admission
  /** Used to save their edits. */
  call: Call
  /** The epoch of the client's shared text. Undefined if it has none yet. */
  epoch: string | undefined
}

interface Unsaved {
  text: Doc
  by: Call
  timer: ReturnType<typeof setTimeout>
}

/** Serves the live editing of documents and descriptions. */
export function serveCoEditing(
  store: Store,
  storeText: StoreLiveText,
  onDefect: (error: unknown, request: string) => void,
): { door: SocketDoor; stop: () => void } {
  const unsaved = new Map<string, Unsaved>()
  /** The saved contents of texts whose edits were refused, by name. */
  const refused = new Map<string, string | undefined>()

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
    try {
      store.commit(() => {
        if (!findLiveText(store, name)) return
        keepSharedText(store, name, text)
        storeText(by, name, markdownOf(text))
      })
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      // The text may be too long. Its writers get no new ticket, so they save it by requests, which tell them that it was refused.
      refused.set(name, findLiveText(store, name)?.content)
      disconnect(name, reauthenticate)
    }
  }

  function disconnect(name: string, reason: typeof reset): void {
    const document = hocuspocus.documents.get(name)
    // Before disconnecting the clients, or they could rejoin the old text.
    hocuspocus.documents.delete(name)
    for (const connection of document?.getConnections() ?? []) connection.close(reason)
  }

  const hocuspocus = new Hocuspocus({
    quiet: true,
    // The library's own saving is not used, because it doesn't know about texts that are saved by requests.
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
      // Changes without a call come from a request, which has already saved them. A document that is no longer in
      // `documents` was reset, and saving it would bring the old text back.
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
    reset: (name) => disconnect(name, reset),
    canEdit: ({ name, content }) => refused.get(name) !== content,
  })

  function checkWriters(): void {
    for (const document of hocuspocus.documents.values())
      for (const connection of document.getConnections()) {
        const { admission } = connection.context as Writer
        if (!writerOf(store, admission)) connection.close(reauthenticate)
      }
  }
  const stopListening = store.onAnnounced((news) => {
    if (news.some(({ type }) => /^(member|workspace|project):|^(doc|issue):deleted$/.test(type))) checkWriters()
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
