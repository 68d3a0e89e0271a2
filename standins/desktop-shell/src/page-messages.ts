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
/** The last words of a page that is left; its binding is gone by then. */
export const tellAddress = serve('tell', (body, query) => {
  pages.get(Number(query.get('page')))?.messages.receive(body)
  return ''
})

interface Hearing {
  told(message: Told): void
  asked(message: Asked): unknown
}

/**
 * One page's messages. They come by two roads, the protocol and requests to our server, so each is numbered and a blocking ask is
 * held until all that was told before it is in.
 */
export class PageMessages {
  readonly #page: WebContents
  readonly #hearing: Hearing
  #session: Session | undefined
  /** The preload world of the document that is shown now. */
  #world: number | undefined
  /** A document may ask before the protocol has told of its world; what it is sent meanwhile waits here. */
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

  /** The page's process has ended. */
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
    // The page may show another document by now, to which this answer means nothing.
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

  /** Before its first document and after a crash nobody listens, and the message is lost, as in the real shell. */
  send(message: Pushed): void {
    const text = encode(message)
    if (this.#world !== undefined) this.#deliver(text, this.#world)
    else if (this.#hasDocument) this.#unsent.push(text)
  }
  /** Only for the document that is shown now: the next one has asked nothing yet. */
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
