const nameOf = (text: string) => `quorvel-text:${text}`

/** Tells the other windows that a text is being written here, so that they leave its draft alone. Ends with the window by itself. */
export function claimText(text: string): () => void {
  let release = () => {}
  const held = new Promise<void>((resolve) => (release = resolve))
  // Where there are no locks, there are no other windows either.
  void navigator.locks?.request(nameOf(text), { mode: 'shared' }, () => held)
  return release
}

export async function isTextClaimed(text: string): Promise<boolean> {
  const { held } = (await navigator.locks?.query()) ?? {}
  return held?.some(({ name }) => name === nameOf(text)) ?? false
}
