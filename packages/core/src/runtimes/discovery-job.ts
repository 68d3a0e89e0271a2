interface JobRecord {
  id: string
  status: string
}

interface DiscoveryJob<Answer extends JobRecord> {
  start: () => Promise<Answer>
  /** Takes the id that the start gave. */
  ask: (id: string) => Promise<Answer>
  intervalMs: number
  timeoutMs: number
  timeoutMessage: string
}

const isOpen = ({ status }: JobRecord) => status === 'pending' || status === 'running'

/**
 * Work that a machine does for the server, which hands it over when the machine next reports. Asks again an interval after each
 * answer, so that a slow server is not asked more often than it can answer.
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
