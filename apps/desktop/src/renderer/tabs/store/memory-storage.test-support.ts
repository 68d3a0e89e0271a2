/** An in-memory storage for several windows. It counts writes, and can be set to reject them like a full one. */
export function memoryStorage(entries: Record<string, string> = {}) {
  const held = new Map(Object.entries(entries))
  return {
    writes: 0,
    isFull: false,
    getItem: (key: string) => held.get(key) ?? null,
    setItem(key: string, value: string) {
      if (this.isFull) throw new DOMException('no room', 'QuotaExceededError')
      this.writes += 1
      held.set(key, value)
    },
    removeItem: (key: string) => void held.delete(key),
    keys: () => [...held.keys()],
  }
}
