/** The fields of a message that carries a protocol's marker. Documents in frames are foreign, so nothing else is taken for granted. */
export const readMarked = (data: unknown, marker: string, value: unknown): Record<string, unknown> | undefined =>
  typeof data === 'object' && data !== null && (data as Record<string, unknown>)[marker] === value
    ? (data as Record<string, unknown>)
    : undefined

/**
 * Hears what the document in a frame sends, and nobody else. `read` checks the protocol's marker and every field; what it refuses is
 * dropped silently. Returns its stop.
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

/** A sandboxed document has no origin that a message could be addressed to. */
export function sendToFrame(frameWindow: Window | null | undefined, message: object): void {
  frameWindow?.postMessage(message, '*')
}
