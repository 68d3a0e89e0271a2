import { offerInboxUndo } from './undo-offers.ts'

/** The running requests of actions that have removed a row, by the row's key. The page has already moved on to another row. */
const running = new Map<string, Promise<unknown>>()

/**
 * Waits for the request of an action that has removed a row. The undo shortcut works from the start of the request. Resolves to the
 * response, or to null if the action was undone and needs no confirmation.
 */
export async function runInboxStep<Answer>(
  step: string | null,
  request: Promise<Answer>,
  undo: () => void,
): Promise<Answer | null> {
  if (step) running.set(step, request)
  let isUndone = false
  const withdraw = offerInboxUndo({
    step,
    run: () => {
      isUndone = true
      withdraw()
      // Undo only after the request has succeeded. If it fails, there is nothing to undo, and the error is thrown below.
      request.then(undo, () => {})
    },
  })
  try {
    const answer = await request
    return isUndone ? null : answer
  } finally {
    withdraw()
    if (step && running.get(step) === request) running.delete(step)
  }
}

/** Resolves when no request for this row is running any more. */
export const inboxStepEnd = async (step: string | null): Promise<void> => {
  await running.get(step ?? '')?.catch(() => {})
}
