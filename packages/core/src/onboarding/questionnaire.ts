import { api } from '../api/client.ts'
import { receiveUser } from '../auth/receive-user.ts'
import type { User } from '../types/user.ts'

export interface OnboardingQuestionnaire {
  role: string | null
  role_other: string | null
  role_skipped: boolean
  use_case: string[]
  use_case_other: string | null
  use_case_skipped: boolean
  /** Where the user heard of the product. */
  source: string[]
  source_other: string | null
  source_skipped: boolean
}

const unanswered: OnboardingQuestionnaire = {
  role: null,
  role_other: null,
  role_skipped: false,
  use_case: [],
  use_case_other: null,
  use_case_skipped: false,
  source: [],
  source_other: null,
  source_skipped: false,
}

export const mergeQuestionnaire = (stored: User['onboarding_questionnaire']): OnboardingQuestionnaire => ({
  ...unanswered,
  ...stored,
})

let running: Promise<unknown> | undefined
let waiting: { questionnaire: OnboardingQuestionnaire; result: PromiseWithResolvers<void> } | undefined

async function store(questionnaire: OnboardingQuestionnaire): Promise<void> {
  receiveUser(await api.updateMe({ onboarding_questionnaire: { ...questionnaire } }), ['onboarding_questionnaire'])
}

/**
 * Stores the whole record on the server. Only one request runs at a time, followed by one with the newest record, so
 * that requests which arrive out of order can't replace a later answer with an earlier one.
 */
export async function saveQuestionnaire(questionnaire: OnboardingQuestionnaire): Promise<void> {
  if (running) {
    waiting = { questionnaire, result: waiting?.result ?? Promise.withResolvers() }
    return waiting.result.promise
  }
  const save = store(questionnaire)
  running = save
  try {
    await save
  } finally {
    running = undefined
    const next = waiting
    waiting = undefined
    if (next) saveQuestionnaire(next.questionnaire).then(next.result.resolve, next.result.reject)
  }
}

export type CompletionPath = 'skip_existing' | 'full' | 'runtime_skipped' | 'invite_accept'

export async function completeOnboarding(completion_path: CompletionPath, workspace_id: string): Promise<void> {
  receiveUser(await api.markOnboardingComplete({ completion_path, workspace_id }), ['onboarded_at'])
}
