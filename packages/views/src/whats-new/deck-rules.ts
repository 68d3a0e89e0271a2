import { useChatStore } from '@quorvel/core/chat/chat-store.ts'
import type { Hero } from './pictures/heroes.ts'
import type { Highlight, Release } from './releases.ts'
import { isQuietMoment } from './quiet-moment.ts'
import { useSessionPromptStore } from './session-prompts.ts'

export interface DeckCard {
  release: Release
  highlight: Highlight
  hero: Hero
}

/** The highlights that have a picture. */
export const deckCards = (releases: readonly Release[]): DeckCard[] =>
  releases.flatMap((release) =>
    release.highlights.flatMap((highlight) => (highlight.hero ? [{ release, highlight, hero: highlight.hero }] : [])),
  )

export type DeckBlocker = 'dealt' | 'survey' | 'corner' | 'chat' | 'busy'

/** Why the deck holds its cards back now. */
export function deckBlocker(): DeckBlocker | null {
  const { deckDealt, surveyPending, corner } = useSessionPromptStore.getState()
  if (deckDealt) return 'dealt'
  if (surveyPending) return 'survey'
  if (corner !== null && corner !== 'whats-new') return 'corner'
  if (useChatStore.getState()?.isOpen) return 'chat'
  return isQuietMoment() ? null : 'busy'
}
