const PREFIX = 'quorvel-text:'
/** Locks that were just released. `navigator.locks.query` can still list them. */
const ending = new Set<Promise<void>>()

/**
 * Marks a stored text as being edited in this window, so that other windows don't touch it. Returns a function that
 * removes the mark. Closing the window removes it, too.
 */
export function claimText(key: string): () => void {
  let release = () => {}
  const held = new Promise<void>((resolve) => (release = resolve))
  // `navigator.locks` is missing in some test environments.
  const lock = navigator.locks?.request(PREFIX + key, { mode: 'shared' }, () => held)
  return () => {
    release()
    if (!lock) return
    ending.add(lock)
    void lock.finally(() => ending.delete(lock))
  }
}

export async function claimedTexts(): Promise<ReadonlySet<string>> {
  await Promise.all(ending)
  const { held = [] } = (await navigator.locks?.query()) ?? {}
  return new Set(held.flatMap(({ name }) => (name?.startsWith(PREFIX) ? [name.slice(PREFIX.length)] : [])))
}
