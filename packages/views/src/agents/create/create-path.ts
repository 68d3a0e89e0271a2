export interface CreateAgentParams {
  /** The id of the squad that the new agent will join. */
  squad?: string | null
  /** The id of the selected runtime. */
  runtime?: string | null
}

/**
 * Adds the selections from earlier steps to the path of a step. Until the first message of a new chat, only the URL
 * contains its runtime, so that a reload still finds it.
 */
export function createPathWithParams(path: string, { squad, runtime }: CreateAgentParams): string {
  const params = new URLSearchParams()
  if (squad) params.set('squad', squad)
  if (runtime) params.set('runtime', runtime)
  return params.size > 0 ? `${path}?${params}` : path
}

export const withSquadParam = (path: string, squadId: string | null | undefined): string =>
  createPathWithParams(path, { squad: squadId })
