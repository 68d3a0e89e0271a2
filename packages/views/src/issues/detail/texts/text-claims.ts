const nameOf = (text: string) => `quorvel-text:${text}`

/** Tells the other windows that a text is being written here, so that they leave its draft alone. Ends with the window by itself. */
export function claimText(text: string): () => void {
  const { promise, resolve } = Promise.withResolvers<void>()
  // Where there are no locks, there are no other windows either.
  void navigator.locks?.request(nameOf(text), { mode: 'shared' }, () => promise)
  return resolve
}

export async function isTextClaimed(text: string): Promise<boolean> {
  const { held } = (await navigator.locks?.query()) ?? {}
  return held?.some(({ name }) => name === nameOf(text)) ?? false
}
