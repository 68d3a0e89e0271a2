/*
 * Reports whether the star prompt is on screen, due or not due, with the user's showings so far.
 * The state comes from the user and the session store, while the `show` action only sends a
 * trigger to `useDevPromptStore`.
 */
import { starPromptDue } from '@quorvel/core/issues/star-prompt-due.ts'
import type { User } from '@quorvel/core/types/user.ts'
import { useDevPromptStore } from '../../whats-new/dev-prompts.ts'
import { useSessionPromptStore } from '../../whats-new/session-prompts.ts'
import type { DevFeature, DevState } from '../dev-feature.ts'

/**
 * Keeps the first ten characters, which are the date part of an ISO time. Null and undefined
 * become a dash.
 */
const dayOf = (time: string | null | undefined) => time?.slice(0, 10) ?? '—'

/**
 * The test is for undefined, not for a falsy count, so 0 showings without a last time give `0/2 ·
 * last —`.
 */
const showingsOf = (user: User | null) =>
  user?.star_prompt_shown_count === undefined
    ? 'server cannot count them'
    : `${user.star_prompt_shown_count}/2 · last ${dayOf(user.star_prompt_last_shown_at)}`

export const starPrompt: DevFeature = {
  id: 'star-prompt',
  group: 'Prompts',
  title: 'Star prompt',
  useDevState({ user }): DevState {
    const isShown = useSessionPromptStore(({ corner }) => corner === 'star')
    // The clock is read while rendering, so the answer is as old as the last render.
    const due: DevState['status'] = starPromptDue(user, Date.now())
      ? { text: 'due' }
      : { text: 'not due', tone: 'warn' }
    return {
      status: isShown ? { text: 'on screen' } : due,
      rows: [
        { label: 'Showings', value: showingsOf(user) },
        { label: 'Starred', value: dayOf(user?.star_prompt_starred_at) },
      ],
      note: "Shows when an agent's issue moves to done.",
    }
  },
  actions: [
    {
      id: 'show',
      title: 'Show star prompt',
      description: 'Without the tests that the real one has to pass',
      needs: 'workspace',
      run: () => useDevPromptStore.getState().trigger('star'),
    },
  ],
}
