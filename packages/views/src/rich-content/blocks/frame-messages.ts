/**
 * Returns a message if it has the protocol's marker. Its other fields must be validated, because documents in
 * frames are untrusted.
 */
export const readMarked = (data: unknown, marker: string, value: unknown): Record<string, unknown> | undefined =>
  typeof data === 'object' && data !== null && (data as Record<string, unknown>)[marker] === value
    ? (data as Record<string, unknown>)
    : undefined

/**
 * Listens to messages from the document in this frame only. `read` must validate the marker and all fields.
 * Invalid messages are ignored. Returns a function that stops listening.
 */
export function listenToFrame<Message>(
  frameWindow: () => Window | null | undefined,
  read: (data: unknown) => Message | undefined,
  receive: (message: Message) => void,
): () => void {
  const take = ({ source, data }: MessageEvent) => {
    if (!source || source !== frameWindow()) return
    const message = read(data)
    if (message !== undefined) receive(message)
  }
  addEventListener('message', take)
  return () => removeEventListener('message', take)
}

/** The target origin has to be "*", because a sandboxed document has no origin. */
export function sendToFrame(frameWindow: Window | null | undefined, message: object): void {
  frameWindow?.postMessage(message, '*')
}
