import { isSameValue } from '@quorvel/core/lib/is-same-value.ts'
import { useState } from 'react'

export interface PlanChange<Plan> {
  plan: Plan
  /** Explains why the plan differs from the one that was shown before. */
  notice: string
}

/**
 * State for confirming a change that affects other people's agents. The plan lists who is affected. If the server rejects the request
 * because the plan is outdated, the new plan is shown and must be confirmed again.
 */
export function useReviewedPlan<Plan>(isOpen: boolean, initial: Plan) {
  const begin = () => ({ isOpen, initial, plan: initial, isAccepted: false, notice: '' })
  const [state, setState] = useState(begin)
  if (isOpen && !(state.isOpen && isSameValue(state.initial, initial))) setState(begin)
  if (!isOpen && state.isOpen) setState({ ...state, isOpen })

  /**
   * Sends the confirmed change. Resolves to whether it was made. If the server's error contains a new plan, which `changeIn` reads
   * from it, that plan is shown instead.
   */
  async function submit(
    send: () => Promise<unknown>,
    changeIn: (error: unknown) => PlanChange<Plan> | null,
  ): Promise<boolean> {
    try {
      await send()
      return true
    } catch (error) {
      const change = changeIn(error)
      if (!change) throw error
      setState((held) => ({ ...held, ...change, isAccepted: false }))
      return false
    }
  }
  const { plan, isAccepted, notice } = state
  return {
    plan,
    /** Whether the user has confirmed the plan that is shown. */
    isAccepted,
    notice,
    accept: (next: boolean) => setState((held) => ({ ...held, isAccepted: next })),
    submit,
  }
}
