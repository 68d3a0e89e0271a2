import { useStore } from 'zustand'
import { createStore, type StoreApi } from 'zustand/vanilla'
import { recordOf } from '../lib/is-record.ts'
import { omit } from '../lib/omit.ts'
import { createLogger } from '../logger.ts'
import { workspaceKey } from '../platform/storage.ts'
import { getCurrentSlug, registerForWorkspaceRehydration } from '../platform/workspace-identity.ts'
import type { StorageAdapter } from '../types/client.ts'
import {
  migrateLegacyNewChatSlots,
  useChatDraftStore,
  type ChatDraftActions,
  type ChatDrafts,
} from './chat-draft-store.ts'

const logger = createLogger('chat-store')

/** Storage keys of values that all workspaces share. */
const OPEN_KEY = 'quorvel:chat:isOpen'
const FLOATING_KEY = 'quorvel:chat:floatingChatEnabled'
const CHAT_WIDTH_KEY = 'quorvel:chat:width'
const CHAT_HEIGHT_KEY = 'quorvel:chat:height'

/** Storage keys of values that each workspace has separately. */
const CHAT_EXPANDED_KEY = 'quorvel:chat:expanded'
const CHAT_BAR_KEY = 'quorvel:chat:bar'
const SESSION_STORAGE_KEY = 'quorvel:chat:activeSessionId'
const AGENT_STORAGE_KEY = 'quorvel:chat:selectedAgentId'
const PROJECT_STORAGE_KEY = 'quorvel:chat:selectedProjectId'
const QUICK_CHAT_AGENT_KEY = 'quorvel:chat:quickChatAgentId'

const DEFAULT_WIDTH = 380
const DEFAULT_HEIGHT = 600
const CHAT_BAR_MAX_KEPT = 12
const CHAT_BAR_MAX_DISMISSED = 50

/** State of the floating window, shared by all workspaces. */
interface ChatWindow {
  isOpen: boolean
  floatingChatEnabled: boolean
  chatWidth: number
  chatHeight: number
}

/** State that each workspace has separately. */
interface ChatWorkspace {
  isExpanded: boolean
  activeSessionId: string | null
  /** The agent and project for a new chat. */
  selectedAgentId: string | null
  selectedProjectId: string | null
  /** The agent that the "new chat" action selects. If null, the selected agent stays. */
  quickChatAgentId: string | null
  /** The chats shown in the bottom bar, newest first. */
  chatBarKept: readonly string[]
  /**
   * Chats that were removed from the bar, with the time of their last activity. A chat reappears when it has new
   * activity.
   */
  chatBarDismissed: Readonly<Record<string, string>>
}

interface ChatActions {
  setOpen: (open: boolean) => void
  toggle: () => void
  setFloatingChatEnabled: (enabled: boolean) => void
  setChatSize: (width: number, height: number) => void
  setExpanded: (expanded: boolean) => void
  setActiveSession: (sessionId: string | null) => void
  setSelectedAgentId: (agentId: string) => void
  setSelectedProjectId: (projectId: string | null) => void
  setQuickChatAgentId: (agentId: string | null) => void
  startNewChat: () => void
  /** Moves the focus into the message field of the open chat. Opening the floating window does so by itself. */
  focusComposer: () => void
  keepChatInBar: (sessionId: string) => void
  dismissChatFromBar: (sessionId: string, activity: string) => void
}

interface ChatState extends ChatWindow, ChatWorkspace, ChatDrafts, ChatActions, ChatDraftActions {
  /** Increased by `focusComposer`. The open chat focuses its message field whenever this number changes. */
  newChatRequest: number
}

type ChatStore = StoreApi<ChatState>

/** Reads and writes single values. Storage errors are ignored, because none of these values is important. */
function createValues(storage: StorageAdapter) {
  const ownKey = (key: string) => {
    const slug = getCurrentSlug()
    return slug === null ? key : workspaceKey(key, slug)
  }
  const write = (key: string, value: string | null) => {
    try {
      if (value === null) storage.removeItem(key)
      else storage.setItem(key, value)
    } catch (error) {
      logger.warn(`${key} could not be stored`, error)
    }
  }
  return {
    read: (key: string) => storage.getItem(key),
    write,
    readOwn: (key: string) => storage.getItem(ownKey(key)) || null,
    writeOwn: (key: string, value: string | null) => write(ownKey(key), value),
  }
}
type Values = ReturnType<typeof createValues>

const readWindow = ({ read }: Values): ChatWindow => ({
  isOpen: read(OPEN_KEY) === 'true',
  floatingChatEnabled: read(FLOATING_KEY) !== 'false',
  chatWidth: Number(read(CHAT_WIDTH_KEY)) || DEFAULT_WIDTH,
  chatHeight: Number(read(CHAT_HEIGHT_KEY)) || DEFAULT_HEIGHT,
})

function readBar(stored: string | null): Pick<ChatWorkspace, 'chatBarKept' | 'chatBarDismissed'> {
  let bar: unknown
  try {
    bar = JSON.parse(stored ?? 'null')
  } catch {
    bar = null
  }
  const { kept, dismissed } = recordOf(bar)
  const isText = (value: unknown) => typeof value === 'string'
  return {
    chatBarKept: Array.isArray(kept) ? kept.filter(isText) : [],
    chatBarDismissed: Object.fromEntries(
      Object.entries(recordOf(dismissed)).filter((entry): entry is [string, string] => isText(entry[1])),
    ),
  }
}

const readWorkspace = ({ readOwn }: Values): ChatWorkspace => ({
  isExpanded: readOwn(CHAT_EXPANDED_KEY) === 'true',
  activeSessionId: readOwn(SESSION_STORAGE_KEY),
  selectedAgentId: readOwn(AGENT_STORAGE_KEY),
  selectedProjectId: readOwn(PROJECT_STORAGE_KEY),
  quickChatAgentId: readOwn(QUICK_CHAT_AGENT_KEY),
  ...readBar(readOwn(CHAT_BAR_KEY)),
})

/**
 * The chat's state in this page. Every change is stored at once. The drafts are included, but have a store of their
 * own, because other windows write them too.
 */
export function createChatStore({ storage }: { storage: StorageAdapter }): ChatStore {
  const values = createValues(storage)
  const { write, writeOwn } = values

  const store = createStore<ChatState>((set, get) => {
    const setBar = (bar: Pick<ChatWorkspace, 'chatBarKept' | 'chatBarDismissed'>) => {
      const { chatBarKept: kept, chatBarDismissed: dismissed } = bar
      const isEmpty = kept.length === 0 && Object.keys(dismissed).length === 0
      writeOwn(CHAT_BAR_KEY, isEmpty ? null : JSON.stringify({ kept, dismissed }))
      set(bar)
    }
    /** Creates a setter for a value that each workspace has separately. */
    const setter =
      <Field extends 'activeSessionId' | 'selectedAgentId' | 'selectedProjectId' | 'quickChatAgentId'>(
        action: string,
        field: Field,
        key: string,
      ) =>
      (to: string | null) => {
        logger.info(action, { from: get()[field], to })
        writeOwn(key, to)
        set({ [field]: to } as Pick<ChatState, Field>)
      }

    return {
      ...readWindow(values),
      ...readWorkspace(values),
      newChatRequest: 0,
      ...useChatDraftStore.getState(),

      setOpen(isOpen) {
        logger.debug('setOpen', { from: get().isOpen, to: isOpen })
        write(OPEN_KEY, String(isOpen))
        set({ isOpen })
      },
      toggle() {
        const isOpen = !get().isOpen
        logger.debug('toggle', { to: isOpen })
        write(OPEN_KEY, String(isOpen))
        set({ isOpen })
      },
      setFloatingChatEnabled(floatingChatEnabled) {
        logger.info('setFloatingChatEnabled', { to: floatingChatEnabled })
        write(FLOATING_KEY, String(floatingChatEnabled))
        if (!floatingChatEnabled) write(OPEN_KEY, 'false')
        set({ floatingChatEnabled, ...(!floatingChatEnabled && { isOpen: false }) })
      },
      setChatSize(chatWidth, chatHeight) {
        logger.debug('setChatSize', { w: chatWidth, h: chatHeight })
        write(CHAT_WIDTH_KEY, String(chatWidth))
        write(CHAT_HEIGHT_KEY, String(chatHeight))
        writeOwn(CHAT_EXPANDED_KEY, null)
        set({ chatWidth, chatHeight, isExpanded: false })
      },
      setExpanded(isExpanded) {
        logger.info('setExpanded', { to: isExpanded })
        writeOwn(CHAT_EXPANDED_KEY, isExpanded ? 'true' : null)
        set({ isExpanded })
      },

      setActiveSession: setter('setActiveSession', 'activeSessionId', SESSION_STORAGE_KEY),
      setSelectedAgentId: setter('setSelectedAgentId', 'selectedAgentId', AGENT_STORAGE_KEY),
      setSelectedProjectId: setter('setSelectedProjectId', 'selectedProjectId', PROJECT_STORAGE_KEY),
      setQuickChatAgentId: setter('setQuickChatAgentId', 'quickChatAgentId', QUICK_CHAT_AGENT_KEY),
      startNewChat() {
        const { quickChatAgentId, setSelectedAgentId, setSelectedProjectId, setActiveSession, setOpen } = get()
        if (quickChatAgentId) setSelectedAgentId(quickChatAgentId)
        setSelectedProjectId(null)
        setActiveSession(null)
        setOpen(true)
        get().focusComposer()
      },
      focusComposer: () => set(({ newChatRequest }) => ({ newChatRequest: newChatRequest + 1 })),

      keepChatInBar(sessionId) {
        const { chatBarKept: kept, chatBarDismissed: dismissed } = get()
        if (kept.includes(sessionId) && !Object.hasOwn(dismissed, sessionId)) return
        setBar({
          chatBarKept: [sessionId, ...kept.filter((id) => id !== sessionId)].slice(0, CHAT_BAR_MAX_KEPT),
          chatBarDismissed: omit(dismissed, [sessionId]),
        })
      },
      dismissChatFromBar(sessionId, activity) {
        const { chatBarKept: kept, chatBarDismissed: dismissed } = get()
        const others = Object.entries(dismissed).filter(([id]) => id !== sessionId)
        setBar({
          chatBarKept: kept.filter((id) => id !== sessionId),
          chatBarDismissed: Object.fromEntries([...others, [sessionId, activity]].slice(-CHAT_BAR_MAX_DISMISSED)),
        })
      },
    }
  })

  useChatDraftStore.subscribe((drafts) => store.setState(drafts))
  migrateLegacyNewChatSlots(store.getState().selectedAgentId)
  // Must be registered after the draft store, so that the new workspace's drafts are already loaded here.
  registerForWorkspaceRehydration(() => {
    const before = store.getState()
    const next = readWorkspace(values)
    const { inputDrafts, inputDraftAttachments } = useChatDraftStore.getState()
    logger.info('workspace rehydration', {
      prevSession: before.activeSessionId,
      nextSession: next.activeSessionId,
      prevAgent: before.selectedAgentId,
      nextAgent: next.selectedAgentId,
      prevProject: before.selectedProjectId,
      nextProject: next.selectedProjectId,
      draftCount: Object.keys(inputDrafts).length,
      draftAttachmentCount: Object.keys(inputDraftAttachments).length,
    })
    store.setState(next)
    migrateLegacyNewChatSlots(next.selectedAgentId)
  })
  return store
}

let registered: ChatStore | undefined

/** Sets the store that `useChatStore` reads. */
export function registerChatStore(store: ChatStore): void {
  registered = store
}

export const useChatStore = Object.assign(
  <Selected>(select: (state: ChatState) => Selected): Selected => {
    if (!registered) throw new Error('Chat store not initialised — call registerChatStore() first')
    return useStore(registered, select)
  },
  {
    getState: (): ChatState | undefined => registered?.getState(),
    subscribe: (listener: Parameters<ChatStore['subscribe']>[0]) => registered?.subscribe(listener),
  },
)
