/*
 * Shows what the prompts of this session have used up, read live from the shared session store,
 * and offers a reset of that store.
 */
import { useSessionPromptStore } from '../../whats-new/session-prompts.ts'
import type { DevFeature } from '../dev-feature.ts'

export const promptSession: DevFeature = {
  id: 'prompt-session',
  group: 'Prompts',
  title: 'Prompt session',
  useDevState() {
    // No selector is passed, so any change of the store renders the feature again, including one
    // made by the reset.
    const { corner, prompted, deckDealt } = useSessionPromptStore()
    return {
      status: { text: corner ? `${corner} holds the corner` : 'corner empty' },
      rows: [
        prompted
          ? { label: 'Prompt budget', value: 'used by survey or star card', tone: 'warn' }
          : { label: 'Prompt budget', value: 'free' },
        { label: 'Deck dealt', value: deckDealt ? 'yes' : 'no' },
      ],
    }
  },
  actions: [
    {
      id: 'reset',
      title: 'Reset session',
      description: 'Forgets what this session has shown, as a reload would',
      run: () => useSessionPromptStore.getState().reset(),
    },
  ],
}
