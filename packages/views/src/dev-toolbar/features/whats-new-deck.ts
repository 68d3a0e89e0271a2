/*
 * Explains why the deck of release highlights is or isn't on screen, and lets a developer force it
 * or repeat its check. `useDevState` takes the visible and unread releases from `useWhatsNew`, and
 * `deckStatus` turns the unread ones into a single reason. The commands don't deal cards
 * themselves: two send a trigger to `useDevPromptStore`, and the third replaces the user in the
 * auth store.
 */
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { useChatStore } from '@quorvel/core/chat/chat-store.ts'
import { useConfigStore } from '@quorvel/core/config/config-store.ts'
import type { User } from '@quorvel/core/types/user.ts'
import { useDevPromptStore } from '../../whats-new/dev-prompts.ts'
import { deckBlocker, deckCards } from '../../whats-new/deck-rules.ts'
import { WHATS_NEW_RELEASES, type Release } from '../../whats-new/releases.ts'
import { useSessionPromptStore } from '../../whats-new/session-prompts.ts'
import { useWhatsNew } from '../../whats-new/use-whats-new.ts'
import type { DevFeature, DevState, Tone } from '../dev-feature.ts'

/**
 * `deckStatus` looks up the result of `deckBlocker` here, so each reason it can return needs a
 * key.
 */
const blockers = {
  dealt: 'dealt in this session',
  survey: 'survey first',
  corner: 'corner taken',
  chat: 'chat is open',
  busy: 'somebody is at work',
}

/**
 * The order decides which reason wins: first a deck that is already showing, then the lack of
 * anything to deal, and `deckBlocker` last. For example, two unread releases that yield no cards
 * give the `bad` status, even if the chat is open as well.
 */
function deckStatus(wsId: string, unread: readonly Release[]): DevState['status'] {
  if (useSessionPromptStore.getState().corner === 'whats-new') return { text: 'on screen' }
  if (!wsId) return { text: 'no workspace open', tone: 'warn' }
  if (unread.length === 0) return { text: 'nothing unread', tone: 'warn' }
  if (deckCards(unread).length === 0) return { text: 'no unread highlight has hero art', tone: 'bad' }
  const blocker = deckBlocker()
  if (!blocker) return { text: 'deals at the next check' }
  return { text: `waiting · ${blockers[blocker]}`, tone: blocker === 'dealt' ? 'warn' : 'normal' }
}

/**
 * Undefined and null differ here. Only undefined, a missing field, gets the `bad` tone, while null
 * is a valid value for a user with no seen version.
 */
function seenVersion(user: User | null): { value: string; tone?: Tone } {
  const seen = user?.whats_new_seen_version
  if (seen === undefined) return { value: 'server cannot store it', tone: 'bad' }
  return { value: seen ?? 'none · count since signup' }
}

/**
 * An empty list joins to an empty string, which `||` turns into a dash. `??` would let it through.
 */
const versions = (releases: readonly Release[]) => releases.map(({ version }) => version).join(', ') || '—'

export const whatsNewDeck: DevFeature = {
  id: 'whats-new-deck',
  group: 'Prompts',
  title: "What's new deck",
  useDevState({ wsId, user }) {
    const serverVersion = useConfigStore((state) => state.serverVersion)
    const { visible, unread } = useWhatsNew()
    // The status depends on both stores.
    useSessionPromptStore()
    // `deckStatus` reads the session store through `getState()`, which doesn't subscribe, so these
    // calls are what renders the feature again. The selector limits the chat store to changes of
    // `isOpen`.
    useChatStore(({ isOpen }) => isOpen)
    return {
      status: deckStatus(wsId, unread),
      rows: [
        { label: 'Server version', value: serverVersion || 'unknown · no cap' },
        { label: 'Seen version', ...seenVersion(user) },
        { label: 'Signed up', value: user?.created_at?.slice(0, 10) ?? '—' },
        { label: 'Visible', value: versions(visible) },
        { label: 'Unread', value: versions(unread) },
        { label: 'Cards to deal', value: String(deckCards(unread).length) },
      ],
    }
  },
  actions: [
    {
      id: 'show',
      title: 'Show deck',
      description: 'Deals every card with hero art, read or not',
      needs: 'workspace',
      run: () => useDevPromptStore.getState().trigger('whats-new'),
    },
    {
      id: 'check',
      title: 'Run check now',
      description: 'The real gates, without the start-up delay',
      needs: 'workspace',
      run: () => useDevPromptStore.getState().trigger('whats-new-check'),
    },
    {
      id: 'seen-version',
      title: 'Set seen version',
      description: 'This client only, until the next reload',
      needs: 'user',
      choices: [
        { value: '', label: 'none' },
        ...WHATS_NEW_RELEASES.map(({ version }) => ({ value: version, label: version })),
      ],
      run(_context, version) {
        // Takes the user from the store at the time of the click, so the copy is made from the
        // latest one. An empty `version` is stored as null, which `seenVersion` then shows as
        // `none · count since signup`.
        const session = useAuthStore.getState()
        const { user } = session
        if (user) session.setUser({ ...user, whats_new_seen_version: version || null })
      },
    },
  ],
}
