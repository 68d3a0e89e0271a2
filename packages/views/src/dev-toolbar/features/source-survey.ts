/*
 * Shows whether the user still owes the survey an answer, and how many issues the agents have
 * finished. The `show` action consults neither and only sends a trigger to `useDevPromptStore`.
 */
import {
  agentCompletedIssueCountOptions,
  needsSourceBackfill,
  useSourceBackfillDismissCount,
} from '@quorvel/core/onboarding/source-backfill.ts'
import { useQuery } from '@tanstack/react-query'
import { useDevPromptStore } from '../../whats-new/dev-prompts.ts'
import type { DevFeature } from '../dev-feature.ts'

export const sourceSurvey: DevFeature = {
  id: 'source-survey',
  group: 'Prompts',
  title: 'Source survey',
  useDevState({ wsId, user }) {
    const [dismissCount] = useSourceBackfillDismissCount(user?.id)
    // Until the count has arrived, it is undefined and shown as a dash, whereas a count of 0 is
    // shown as 0.
    const { data: doneCount } = useQuery(agentCompletedIssueCountOptions(wsId))
    // The status rests on the user and the dismissals alone, so `answer owed` can appear while the
    // issue count is still below three.
    return {
      status: needsSourceBackfill(user, dismissCount) ? { text: 'answer owed' } : { text: 'not due', tone: 'warn' },
      rows: [
        { label: 'Dismissed', value: String(dismissCount) },
        { label: 'Issues done by agents', value: doneCount === undefined ? '—' : String(doneCount) },
      ],
      note: 'Opens once agents have finished three issues.',
    }
  },
  actions: [
    {
      id: 'show',
      title: 'Show source survey',
      description: 'Also to somebody who has answered it',
      needs: 'workspace',
      run: () => useDevPromptStore.getState().trigger('survey'),
    },
  ],
}
