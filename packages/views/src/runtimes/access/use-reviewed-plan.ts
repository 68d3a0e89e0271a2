import { useState } from 'react'

interface ReviewedPlan<Plan> {
  plan: Plan
  /** Whether the user has confirmed the plan that is shown. */
  isAccepted: boolean
  /** Explains why the plan differs from the one that was shown before. */
  notice: string | undefined
  isBusy: boolean
}

export interface PlanChange<Plan> {
  plan: Plan
  notice: string
}

/**
 * State for confirming a change that affects other people's agents. The plan lists who is affected. If the server rejects the request
 * because the plan is outdated, the new plan is shown and must be confirmed again.
 */
export function useReviewedPlan<Plan>(initial: Plan) {
  const [state, setState] = useState<ReviewedPlan<Plan>>({
    plan: initial,
    isAccepted: false,
    notice: undefined,
    isBusy: false,
  })

  /** Sends the confirmed change. `changeIn` extracts a new plan from an error; errors without one are passed to `onFailure`. */
  async function submit(
    send: () => Promise<unknown>,
    changeIn: (error: unknown) => PlanChange<Plan> | null,
    onFailure: (error: unknown) => void,
  ): Promise<boolean> {
    setState((held) => ({ ...held, isBusy: true, notice: undefined }))
    try {
      await send()
      setState((held) => ({ ...held, isBusy: false }))
      return true
    } catch (error) {
      const change = changeIn(error)
      setState((held) => ({ ...held, isBusy: false, ...(change && { ...change, isAccepted: false }) }))
      if (!change) onFailure(error)
      return false
    }
  }

  return {
    ...state,
    accept: (isAccepted: boolean) => setState((held) => ({ ...held, isAccepted })),
    /** Replaces the plan and clears the confirmation. */
    reset: (plan: Plan) => setState((held) => ({ ...held, plan, isAccepted: false, notice: undefined })),
    submit,
  }
}
