interface JobRecord {
  id: string
  status: string
}

interface DiscoveryJob<Answer extends JobRecord> {
  start: () => Promise<Answer>
  /** Receives the id that `start` returned. */
  ask: (id: string) => Promise<Answer>
  intervalMs: number
  timeoutMs: number
  timeoutMessage: string
}

const isOpen = ({ status }: JobRecord) => status === 'pending' || status === 'running'

/**
 * Runs a job on a machine through the server. The machine picks it up when it next contacts the server, so the result
 * is polled. Each interval starts after the previous response, so that a slow server isn't overloaded.
 */
export async function runDiscoveryJob<Answer extends JobRecord>(job: DiscoveryJob<Answer>): Promise<Answer> {
  let answer = await job.start()
  const { id } = answer
  const startedAt = Date.now()
  while (isOpen(answer)) {
    if (Date.now() - startedAt > job.timeoutMs) throw new Error(job.timeoutMessage)
    await new Promise((resolve) => setTimeout(resolve, job.intervalMs))
    answer = await job.ask(id)
  }
  return answer
}
