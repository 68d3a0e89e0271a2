/** Who is asking: sent with every request and on the realtime address. */
export interface ClientIdentity {
  platform: string
  version: string
  os?: string
}

/** The page's storage, or a stand-in for it. */
export interface StorageAdapter {
  getItem(key: string): string | null
  setItem(key: string, value: string): void
  removeItem(key: string): void
  keys(): string[]
}
