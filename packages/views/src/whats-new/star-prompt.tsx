/*
 * Decides when to ask for a star and shows the card. A moment in the star prompt store starts a
 * timer, after which `consider` checks the local conditions, then the fetched ones, and finally
 * claims both the showing and the shared corner. The corner is held from that claim until the card
 * is hidden or the component unmounts. A request from the developer tools skips these checks but
 * still needs the corner.
 */
import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { useChatStore } from '@quorvel/core/chat/chat-store.ts'
import { starPromptDue } from '@quorvel/core/issues/star-prompt-due.ts'
import {
  agentDoneIssueCountOptions,
  claimStarPromptShowing,
  useStarPromptStore,
} from '@quorvel/core/issues/star-prompt.ts'
import { lazyComponent } from '@quorvel/core/lib/lazy-component.tsx'
import { createLogger } from '@quorvel/core/logger.ts'
import { needsSourceBackfill, readSourceBackfillDismissCount } from '@quorvel/core/onboarding/source-backfill.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useQueryClient, type QueryClient } from '@tanstack/react-query'
import { useEffect, useRef, useState } from 'react'
import { useDevPromptStore } from './dev-prompts.ts'
import { isQuietMoment } from './quiet-moment.ts'
import { useSessionPromptStore } from './session-prompts.ts'

const logger = createLogger('star-prompt')

/** Lets the user see the effect of their click before the prompt appears. */
export const STAR_PROMPT_DELAY_MS = 2500
/**
 * Fewer finished issues than this and the user isn't asked: 2 is too few, 3 is enough.
 */
const LEAST_DONE_ISSUES = 3

const StarCard = lazyComponent(() => import('./star-card.tsx'))

export interface StarPromptFacts {
  agentName: string
  doneCount: number
}

type Moment = NonNullable<ReturnType<typeof useStarPromptStore.getState>['moment']>

/** The card's content, or null if the user should not be asked now. `isCurrent` tells whether the result is still needed. */
async function consider(cache: QueryClient, moment: Moment, isCurrent: () => boolean): Promise<StarPromptFacts | null> {
  const { prompted, surveyPending, corner } = useSessionPromptStore.getState()
  const { user } = useAuthStore.getState()
  // The survey comes first, and only one question is asked at a time.
  const isDue = starPromptDue(user, Date.now()) && !needsSourceBackfill(user, readSourceBackfillDismissCount(user?.id))
  // These checks need no request, so they run first and spare the fetches in most situations where
  // the card can't appear.
  if (prompted || surveyPending || corner !== null || !isDue || !isQuietMoment()) return null
  const [doneCount, agents] = await Promise.all([
    cache.fetchQuery(agentDoneIssueCountOptions(moment.wsId, moment.agentId)),
    cache.fetchQuery(agentListOptions(moment.wsId)),
  ])
  const agent = agents.find(({ id }) => id === moment.agentId)
  // The agent may be gone from the list by now. `isCurrent` is asked before the claim, so that an
  // unmounted component doesn't use up a showing.
  if (!agent || doneCount < LEAST_DONE_ISSUES || !isCurrent()) return null
  const isGranted = await claimStarPromptShowing()
  // Things may have changed during the wait, so mounting is checked again. The corner is claimed
  // last because a component that has unmounted would no longer release it.
  if (!isGranted || !isCurrent() || !useSessionPromptStore.getState().claimCorner('star')) return null
  useSessionPromptStore.getState().markPrompted()
  return { agentName: agent.name, doneCount }
}

/** Asks the user to star the repository after they accepted an agent's work. */
export function StarPrompt() {
  const cache = useQueryClient()
  const wsId = useWorkspaceId()
  const moment = useStarPromptStore((state) => state.moment)
  const isChatOpen = useChatStore((state) => state.isOpen)
  const isWanted = useDevPromptStore(({ pending }) => pending.has('star'))
  const [shown, setShown] = useState<StarPromptFacts | null>(null)
  // Outlives single runs of the timer effect. Clearing the moment changes that effect's
  // dependencies while `consider` is still waiting, so a flag local to the effect would cancel the
  // prompt it had just started.
  const isMounted = useRef(true)
  useEffect(() => {
    // Set again on each mount, since React's Strict Mode runs the cleanup once and then mounts the
    // effects again with the same ref.
    isMounted.current = true
    return () => {
      isMounted.current = false
      useSessionPromptStore.getState().releaseCorner('star')
    }
  }, [])

  useEffect(() => {
    if (!moment || wsId === '') return undefined
    const timer = setTimeout(() => {
      // The moment is used up even if the checks then fail, so one accepted piece of work leads to
      // one attempt at most.
      useStarPromptStore.getState().clearMoment()
      if (moment.wsId !== wsId) return
      consider(cache, moment, () => isMounted.current).then(
        (facts) => facts && setShown(facts),
        (error: unknown) => logger.warn('failed to evaluate star prompt', error),
      )
    }, STAR_PROMPT_DELAY_MS)
    return () => clearTimeout(timer)
  }, [cache, moment, wsId])

  useEffect(() => {
    // `take` comes last in the condition, so the request stays pending until the workspace is
    // known.
    if (!isWanted || wsId === '' || !useDevPromptStore.getState().take('star')) return
    if (useSessionPromptStore.getState().claimCorner('star')) setShown({ agentName: 'Dev agent', doneCount: 3 })
  }, [isWanted, wsId])

  // An open chat hides the card but keeps its facts and the corner, so it returns when the chat
  // closes.
  if (!shown || isChatOpen) return null
  const hide = () => {
    setShown(null)
    useSessionPromptStore.getState().releaseCorner('star')
  }
  return <StarCard {...shown} onHide={hide} />
}
