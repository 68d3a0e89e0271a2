import { useChatStore } from '@quorvel/core/chat/chat-store.ts'
import { useSessionPromptStore } from './session-prompts.ts'

export interface Release {
  version: string
}

// placeholder: the highlights of each version, and which of them the person has not seen
export const WHATS_NEW_RELEASES: Release[] = []
const nothing: Release[] = []
export const useWhatsNew = (): { visible: Release[]; unread: Release[] } => ({ visible: nothing, unread: nothing })
/** The highlights that have a picture, each a card. */
export const deckCards = (_releases: Release[]): object[] => []

export type DeckBlocker = 'dealt' | 'survey' | 'corner' | 'chat' | 'busy'

/** Why the deck holds its cards back now. */
// placeholder: the moments when somebody is at work
export function deckBlocker(): DeckBlocker | null {
  const { deckDealt, surveyPending, corner } = useSessionPromptStore.getState()
  if (deckDealt) return 'dealt'
  if (surveyPending) return 'survey'
  if (corner !== null && corner !== 'whats-new') return 'corner'
  return useChatStore.getState()?.isOpen ? 'chat' : null
}
