/**
 * Turns three facts about a workspace into ordered setup steps and marks the first unfinished one
 * as current: with only a runtime, that is "agent".
 */
interface SetupState {
  hasRuntime: boolean
  hasAgent: boolean
  hasAssignedIssue: boolean
}

interface SetupStep {
  id: 'runtime' | 'agent' | 'issue'
  done: boolean
  /** True for the first step that isn't done. */
  current: boolean
}

export function agentSetupSteps({ hasRuntime, hasAgent, hasAssignedIssue }: SetupState): SetupStep[] {
  const steps = [
    { id: 'runtime', done: hasRuntime },
    { id: 'agent', done: hasAgent },
    { id: 'issue', done: hasAssignedIssue },
  ] as const
  // Undefined if all steps are done, and then no step is current. The comparison below is by
  // reference, which works because `find` returns an element of the same array.
  const current = steps.find(({ done }) => !done)
  return steps.map((step) => ({ ...step, current: step === current }))
}
