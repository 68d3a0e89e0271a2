const nameOf = (text: string) => `quorvel-text:${text}`

/** Marks a text as being edited in this window, so that other windows don't touch its draft. The mark ends with the window. */
export function claimText(text: string): () => void {
  let release = () => {}
  const held = new Promise<void>((resolve) => (release = resolve))
  // Tests can run without locks.
  void navigator.locks?.request(nameOf(text), { mode: 'shared' }, () => held)
  return release
}

export async function isTextClaimed(text: string): Promise<boolean> {
  const { held } = (await navigator.locks?.query()) ?? {}
  return held?.some(({ name }) => name === nameOf(text)) ?? false
}
