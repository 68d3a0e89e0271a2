import { useStore } from 'zustand'
import { createStore, type StoreApi } from 'zustand/vanilla'
import type { StorageAdapter } from '../types/client.ts'

// placeholder: the chat window's state, its drafts and their place in storage
export interface ChatState {
  activeSessionId: string | null
  /** The agent that a new chat is sent to. */
  selectedAgentId: string | null
  setActiveSession(sessionId: string | null): void
}

export type ChatStore = StoreApi<ChatState>

export const createChatStore = (_options: { storage: StorageAdapter }): ChatStore =>
  createStore<ChatState>((set) => ({
    activeSessionId: null,
    selectedAgentId: null,
    setActiveSession: (activeSessionId) => set({ activeSessionId }),
  }))

let registered: ChatStore | undefined

/** Makes it the store that `useChatStore` reads. */
export function registerChatStore(store: ChatStore): void {
  registered = store
}

export const useChatStore = Object.assign(
  <Selected>(select: (state: ChatState) => Selected): Selected => {
    if (!registered) throw new Error('Chat store not initialised — call registerChatStore() first')
    return useStore(registered, select)
  },
  { getState: (): ChatState | undefined => registered?.getState() },
)
