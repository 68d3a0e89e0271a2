import type { WSClient } from '../realtime/ws-client.ts'

// placeholder: the search index that the page keeps of its workspace

/** Has the index follow the workspace that the window shows, and catch up on its events. */
export function useLocalSearchIndexSync(
  _client: WSClient | null,
  _userId: string | null,
  _ws: string | null,
  _slug: string | null,
): void {}

/** Destroys every local copy of a workspace that the user has lost. */
export function forgetLocalSearchIndex(_ws: string): void {}
