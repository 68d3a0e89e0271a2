import { decode, encode } from './codec.ts'
import type { Session } from './devtools.ts'
import { ipcMain } from './ipc.ts'
import type { Asked, Pushed, Told } from './messages.ts'
import { pages } from './pages.ts'
import { serve } from './server.ts'
import type { WebContents } from './web-contents.ts'

export const worldName = 'Preload'
export const bindingName = 'desktopShellTell'

export const askAddress = serve('ask', async (body) => {
  const asked = decode(body) as Asked
  return encode(await pages.get(asked.page)?.messages.answerAsk(asked))
})
/** Receives the messages that a page sends while it unloads, when its protocol binding no longer works. */
export const tellAddress = serve('tell', (body, query) => {
  pages.get(Number(query.get('page')))?.messages.receive(body)
  return ''
})

interface Hearing {
  told(message: Told): void
  asked(message: Asked): unknown
}

/**
 * The messages of one page. They arrive over two connections, the DevTools protocol and HTTP requests. So they are
 * numbered, and a blocking request is handled only after all earlier messages.
 */
export class PageMessages {
  readonly #page: WebContents
  readonly #hearing: Hearing
  #session: Session | undefined
  /** The execution context of the preload script in the current document. */
  #world: number | undefined
  /** Messages to a document that has already sent a request, but whose context the protocol has not reported yet. */
  #unsent: string[] = []
  #hasDocument = false
  #document = ''
  #received = 0
  #waiting: { after: number; go: () => void }[] = []

  constructor(page: WebContents, hearing: Hearing) {
    this.#page = page
    this.#hearing = hearing
  }

  attach(session: Session): void {
    this.#session = session
    session
      .on('Runtime.executionContextCreated', ({ context }) => {
        if (context.name !== worldName || context.auxData?.frameId !== this.#page.frameId) return
        this.#world = context.id
        this.#hasDocument = true
        for (const text of this.#unsent.splice(0)) this.#deliver(text, context.id)
      })
      .on('Runtime.executionContextDestroyed', ({ executionContextId }) => {
        if (this.#world === executionContextId) this.#world = undefined
      })
      .on('Runtime.executionContextsCleared', () => (this.#world = undefined))
      .on('Runtime.bindingCalled', ({ name, payload, executionContextId }) => {
        if (name === bindingName) this.receive(payload, executionContextId)
      })
    session.tell('Runtime.addBinding', { name: bindingName, executionContextName: worldName })
  }

  /** Called when the page's process has ended. */
  forgetDocument(): void {
    this.#world = undefined
    this.#hasDocument = false
    this.#unsent = []
  }

  receive(text: string, world = this.#world): void {
    const message = decode(text) as Told
    if (message.document !== this.#document) {
      this.#document = message.document
      this.#received = 0
    }
    this.#received = Math.max(this.#received, message.number)
    if (message.kind === 'send') ipcMain.hear(this.#page, message)
    else if (message.kind === 'invoke') void this.#answer(message, world)
    else this.#hearing.told(message)
    this.#waiting = this.#waiting.filter(({ after, go }) => {
      if (after > this.#received) return true
      go()
      return false
    })
  }

  async #answer(message: Told, world: number | undefined): Promise<void> {
    const result = await ipcMain.answer(this.#page, message)
    // The page may have navigated, and the new document doesn't expect this response.
    if (world === undefined) return
    const answer = (content: object) =>
      this.#deliver(encode({ kind: 'answer', id: message.id!, ...content } satisfies Pushed), world)
    try {
      answer(result)
    } catch (error) {
      answer({ error: String(error) })
    }
  }

  async answerAsk(asked: Asked): Promise<unknown> {
    this.#hasDocument = true
    const received = asked.document === this.#document ? this.#received : 0
    if (asked.after > received) await new Promise<void>((go) => this.#waiting.push({ after: asked.after, go }))
    return asked.kind === 'send' ? ipcMain.answerAtOnce(this.#page, asked) : this.#hearing.asked(asked)
  }

  /** The message is lost if no document is loaded, for example after a crash. Electron does the same. */
  send(message: Pushed): void {
    const text = encode(message)
    if (this.#world !== undefined) this.#deliver(text, this.#world)
    else if (this.#hasDocument) this.#unsent.push(text)
  }
  /** Sent only to the current document, because the next one hasn't asked to leave. */
  letLeave(): void {
    if (this.#world !== undefined) this.#deliver(encode({ kind: 'leaving' } satisfies Pushed), this.#world)
  }

  #deliver(text: string, world: number): void {
    this.#session?.tell('Runtime.callFunctionOn', {
      functionDeclaration: '(text) => desktopShellReceive(text)',
      arguments: [{ value: text }],
      executionContextId: world,
    })
  }

  close(): void {
    this.#unsent = []
    for (const { go } of this.#waiting.splice(0)) go()
  }
}
