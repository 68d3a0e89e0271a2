/*
 * Deals a deck of highlight cards into the window's corner and takes it away again. Unread
 * releases start a timer that keeps trying until nothing blocks the deck, while the developer
 * tools can force a deck or ask for an immediate check. The corner is claimed before the cards are
 * set, and finishing marks the releases as seen and starts a short leaving phase.
 */
import { useChatStore } from '@quorvel/core/chat/chat-store.ts'
import { lazyComponent } from '@quorvel/core/lib/lazy-component.tsx'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useEffect, useState } from 'react'
import { CORNER_CARD_CLASS } from './corner-card.ts'
import { deckBlocker, deckCards, type DeckCard } from './deck-rules.ts'
import { useDevPromptStore } from './dev-prompts.ts'
import { WHATS_NEW_RELEASES } from './releases.ts'
import { useSessionPromptStore } from './session-prompts.ts'
import { useWhatsNew } from './use-whats-new.ts'

const Deck = lazyComponent(() => import('./deck/deck.tsx'))

const WHATS_NEW_DECK_DELAY_MS = 4000
const WHATS_NEW_DECK_RETRY_MS = 5000
/**
 * How long the deck stays mounted after it is finished, so that it can leave visibly.
 */
const LEAVE_MS = 300

interface Dealt {
  cards: DeckCard[]
  /** Whether the deck was opened from the developer toolbar, which also shows releases that the user has already seen. */
  forced: boolean
}

/** Shows the highlights of new releases once, at a moment when the user is not busy. The help menu keeps listing them. */
export function WhatsNewDeck() {
  const wsId = useWorkspaceId()
  const { visible, unread, markSeen } = useWhatsNew()
  const isChatOpen = useChatStore((state) => state.isOpen)
  const [dealt, setDealt] = useState<Dealt | null>(null)
  const [isLeaving, setLeaving] = useState(false)
  const isForced = useDevPromptStore(({ pending }) => pending.has('whats-new'))
  const isCheckWanted = useDevPromptStore(({ pending }) => pending.has('whats-new-check'))
  const [checks, setChecks] = useState(0)

  useEffect(() => {
    if (!isForced || wsId === '' || !useDevPromptStore.getState().take('whats-new')) return
    const ofVisible = deckCards(visible)
    // Falls back to the full list, so a forced deck has cards even if the server is too old for
    // any illustrated release.
    const cards = ofVisible.length > 0 ? ofVisible : deckCards(WHATS_NEW_RELEASES)
    if (cards.length > 0 && takeCorner()) setDealt({ cards, forced: true })
  }, [isForced, wsId, visible])
  useEffect(() => {
    if (isCheckWanted && wsId !== '' && useDevPromptStore.getState().take('whats-new-check'))
      setChecks((count) => count + 1)
  }, [isCheckWanted, wsId])

  // Read through a ref so that a changed list doesn't restart the timer, yet the attempt deals the
  // current cards.
  const latestUnread = useLatest(unread)
  const canDeal = wsId !== '' && dealt === null && deckCards(unread).length > 0
  useEffect(() => {
    if (!canDeal) return undefined
    let timer: number
    const attempt = () => {
      // A deck that was already dealt ends the attempts for good. Any other blocker, or a taken
      // corner, leads to another try after 5 seconds.
      const blocker = deckBlocker()
      if (blocker === 'dealt') return
      if (blocker === null && takeCorner()) setDealt({ cards: deckCards(latestUnread.current), forced: false })
      else timer = window.setTimeout(attempt, WHATS_NEW_DECK_RETRY_MS)
    }
    // The first attempt waits 4 seconds, or none once a check was requested. Raising `checks` also
    // reruns this effect, which replaces a waiting timer.
    timer = window.setTimeout(attempt, checks > 0 ? 0 : WHATS_NEW_DECK_DELAY_MS)
    return () => clearTimeout(timer)
  }, [canDeal, checks, latestUnread])

  // Finishing empties `unread` at once, so `isLeaving` keeps the deck up for its last 300 ms. If
  // the releases are marked as seen elsewhere, an unforced deck disappears immediately.
  const isShown = dealt !== null && (dealt.forced || isLeaving || unread.length > 0)
  useEffect(() => {
    if (!isShown) return undefined
    const { claimCorner, releaseCorner } = useSessionPromptStore.getState()
    // `takeCorner` normally holds the corner already, and claiming it twice is harmless. This
    // claim matters when the effect's cleanup has released it and the deck is shown again.
    claimCorner('whats-new')
    return () => releaseCorner('whats-new')
  }, [isShown])

  useEffect(() => {
    if (!isLeaving) return undefined
    const timer = setTimeout(() => {
      setDealt(null)
      setLeaving(false)
    }, LEAVE_MS)
    return () => clearTimeout(timer)
  }, [isLeaving])

  if (!isShown) return null
  return (
    <Deck
      key={dealt.cards.map(({ release, highlight }) => `${release.version}:${highlight.id}`).join()}
      cards={dealt.cards}
      leaving={isLeaving}
      hidden={isChatOpen}
      className={CORNER_CARD_CLASS}
      onFinish={() => {
        void markSeen()
        setLeaving(true)
      }}
    />
  )
}

function takeCorner(): boolean {
  const session = useSessionPromptStore.getState()
  // The deck counts as dealt only once it has the corner; otherwise a failed claim would use up
  // its one chance.
  if (!session.claimCorner('whats-new')) return false
  session.markDeckDealt()
  return true
}
