export interface CreateAgentParams {
  /** The squad that the new agent is to join. */
  squad?: string | null
  /** The runtime picked for it. */
  runtime?: string | null
}

/**
 * A page of the agent creation with what was chosen on the pages before. The address is the only place that keeps the runtime of a new
 * builder conversation until its first message, so a reload still finds it.
 */
export function createPathWithParams(path: string, { squad, runtime }: CreateAgentParams): string {
  const params = new URLSearchParams()
  if (squad) params.set('squad', squad)
  if (runtime) params.set('runtime', runtime)
  return params.size > 0 ? `${path}?${params}` : path
}

export const withSquadParam = (path: string, squadId: string | null | undefined): string =>
  createPathWithParams(path, { squad: squadId })
