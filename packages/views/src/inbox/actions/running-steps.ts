import { offerInboxUndo } from './undo-offers.ts'

/** The requests of steps that the page has moved on from, by the row that each took out. */
const running = new Map<string, Promise<unknown>>()

/**
 * Waits for the request of a step, which can be undone from the moment it begins. Resolves to its answer, or to null if it was undone in the
 * meantime and needs no confirmation.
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
      // An undo must not overtake what it takes back. The failure of the request is reported below.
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

/** Resolves when nothing is on its way for a row any more. */
export const inboxStepEnd = async (step: string | null): Promise<void> => {
  await running.get(step ?? '')?.catch(() => {})
}
