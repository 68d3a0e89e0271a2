/** The requests of steps that the page has moved on from, by the row that each took out. */
const running = new Map<string, Promise<unknown>>()

/** Remembers the request until it has ended, whichever way. */
export function trackInboxStep<Answer>(step: string, request: Promise<Answer>): Promise<Answer> {
  running.set(step, request)
  const forget = () => {
    if (running.get(step) === request) running.delete(step)
  }
  request.then(forget, forget)
  return request
}

/** An undo must not overtake the request that it takes back. */
export const inboxStepEnd = async (step: string | null): Promise<void> => {
  await running.get(step ?? '')?.catch(() => {})
}
