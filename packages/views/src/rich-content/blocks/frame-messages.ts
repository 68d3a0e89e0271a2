/**
 * Returns a message if it has the protocol's marker. Its other fields must be validated, because documents in
 * frames are untrusted.
 */
export const readMarked = (data: unknown, marker: string, value: unknown): Record<string, unknown> | undefined =>
  typeof data === 'object' && data !== null && (data as Record<string, unknown>)[marker] === value
    ? (data as Record<string, unknown>)
    : undefined

const listeners = new Set<(source: Window, report: unknown) => void>()

/**
 * Sends a document to a frame that has loaded `framed-document.html`. The document can only report through a port that limits its
 * messages. Those to the page's window aren't read, because the browser would need seconds to copy a large object.
 */
export function sendDocument(frameWindow: Window, content: string): void {
  const { port1, port2 } = new MessageChannel()
  port1.addEventListener('message', ({ data }: MessageEvent<string>) => {
    const report: unknown = JSON.parse(data)
    for (const take of listeners) take(frameWindow, report)
  })
  port1.start()
  frameWindow.postMessage(content, '*', [port2])
}

/**
 * Listens to reports of the document in this frame only. `read` must validate the marker and all fields.
 * Invalid reports are ignored. Returns a function that stops listening.
 */
export function listenToFrame<Message>(
  frameWindow: () => Window | null | undefined,
  read: (data: unknown) => Message | undefined,
  receive: (message: Message) => void,
): () => void {
  const take = (source: Window, report: unknown) => {
    if (source !== frameWindow()) return
    const message = read(report)
    if (message !== undefined) receive(message)
  }
  listeners.add(take)
  return () => void listeners.delete(take)
}

/** The target origin has to be "*", because a sandboxed document has no origin. */
export function sendToFrame(frameWindow: Window | null | undefined, message: object): void {
  frameWindow?.postMessage(message, '*')
}
