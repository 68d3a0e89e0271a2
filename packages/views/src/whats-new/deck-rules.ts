/*
 * Turns releases into the cards of the deck and decides whether the deck may open. The decision
 * reads the current state of the stores when called and doesn't subscribe, so a caller must ask
 * again after a change.
 */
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

/**
 * Highlights without a hero are dropped; release order and highlight order are kept.
 */
export const deckCards = (releases: readonly Release[]): DeckCard[] =>
  releases.flatMap((release) =>
    release.highlights.flatMap((highlight) => (highlight.hero ? [{ release, highlight, hero: highlight.hero }] : [])),
  )

export type DeckBlocker = 'dealt' | 'survey' | 'corner' | 'chat' | 'busy'

/** Why the deck must not open now, or null if it may. */
export function deckBlocker(): DeckBlocker | null {
  const { deckDealt, surveyPending, corner } = useSessionPromptStore.getState()
  if (deckDealt) return 'dealt'
  if (surveyPending) return 'survey'
  // A corner held by 'whats-new' is the deck's own claim and doesn't block it.
  if (corner !== null && corner !== 'whats-new') return 'corner'
  if (useChatStore.getState()?.isOpen) return 'chat'
  return isQuietMoment() ? null : 'busy'
}
