/** Describes the client. Sent with every request and in the realtime URL. */
export interface ClientIdentity {
  platform: string
  version: string
  os?: string
}

/** The interface of the page's local storage. */
export interface StorageAdapter {
  getItem(key: string): string | null
  setItem(key: string, value: string): void
  removeItem(key: string): void
  keys(): string[]
}
