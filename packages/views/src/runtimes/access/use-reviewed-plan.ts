import { useState } from 'react'

interface ReviewedPlan<Plan> {
  plan: Plan
  /** Whether the person has agreed to the plan that is shown. */
  isAccepted: boolean
  /** Why the plan differs from the one that was shown before. */
  notice: string | undefined
  isBusy: boolean
}

export interface PlanChange<Plan> {
  plan: Plan
  notice: string
}

/**
 * For changes that take something from other people's agents. The person sees who is affected and agrees to it. When the server refuses
 * because that has changed, its new plan is shown and has to be agreed to again.
 */
export function useReviewedPlan<Plan>(initial: Plan) {
  const [state, setState] = useState<ReviewedPlan<Plan>>({
    plan: initial,
    isAccepted: false,
    notice: undefined,
    isBusy: false,
  })

  /** `changeIn` reads a new plan from a failure. Any other failure goes to `onFailure`. */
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
    /** Starts over with another plan. */
    reset: (plan: Plan) => setState((held) => ({ ...held, plan, isAccepted: false, notice: undefined })),
    submit,
  }
}
