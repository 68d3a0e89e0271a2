/**
 * Returns a message if it has the protocol's marker. Its other fields must be validated, because documents in
 * frames are untrusted.
 */
export const readMarked = (data: unknown, marker: string, value: unknown): Record<string, unknown> | undefined =>
  typeof data === 'object' && data !== null && (data as Record<string, unknown>)[marker] === value
    ? (data as Record<string, unknown>)
    : undefined

const listeners = new Set<(source: Window, report: unknown) => void>()

/** How many messages all frames together may send to the page's window in a second. Only plugins need any, and only a few. */
const MOST_MESSAGES = 1000
const removals = new WeakMap<Window, () => void>()
let second = 0
let received = 0

/**
 * Removes a frame that sends thousands of messages. Each one takes some time, even if nobody reads it, so they would block the page for
 * minutes.
 */
function removeFlooding({ source, timeStamp }: MessageEvent): void {
  // The sender can be a frame in the document's frame.
  let sender = source as Window | null
  while (sender && !removals.has(sender)) sender = sender.parent === sender ? null : sender.parent
  if (!sender) return
  if (timeStamp - second > 1000) [second, received] = [timeStamp, 0]
  received += 1
  if (received <= MOST_MESSAGES) return
  received = 0
  const remove = removals.get(sender)!
  removals.delete(sender)
  // Chromium still delivers the messages of a removed frame. It only drops them when the process of the frames ends, which happens when
  // no frame is left. So all frames are removed and inserted again, and the others load anew.
  const places = [...document.querySelectorAll('iframe')].map(
    (frame) => [frame, frame.parentNode!, frame.nextSibling] as const,
  )
  for (const [frame] of places) frame.remove()
  for (const [frame, parent, next] of places.toReversed()) parent.insertBefore(frame, next)
  remove()
}

/**
 * Sends a document to a frame that has loaded `framed-document.html`. The document can only report through a port that limits its
 * messages. Those to the page's window aren't read, because the browser would need seconds to copy a large object. `remove` must
 * remove the frame at once, and is called if the document sends too many messages to the window.
 */
export function sendDocument(frameWindow: Window, content: string, remove: () => void): void {
  removals.set(frameWindow, remove)
  addEventListener('message', removeFlooding)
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
