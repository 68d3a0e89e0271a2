import type { Call } from './call.ts'
import { records, type Stored } from './records.ts'
import { gone } from './refusal.ts'
import { insert } from './write.ts'

/** A request to a machine. It is answered after a moment, and the client polls for the result. */
interface Job extends Stored {
  parent_id: string
  topic: string
  ready_at: string
  answer: Record<string, unknown>
}
const jobs = records<Job>('job', 'request')

const show = (call: Pick<Call, 'store'>, { id, ready_at, answer, created_at }: Job) => {
  const isReady = ready_at <= call.store.now()
  // A pending result already has its lists, which are empty, because clients expect them.
  const blank = Object.fromEntries(
    Object.entries(answer)
      .filter(([, value]) => Array.isArray(value))
      .map(([key]) => [key, []]),
  )
  return { id, status: isReady ? 'completed' : 'pending', created_at, ...(isReady ? answer : blank) }
}

export function ask(call: Call, topic: string, machineId: string, answer: Record<string, unknown>, takes = 400) {
  const ready_at = new Date(Date.parse(call.store.now()) + takes).toISOString()
  const place = { workspace_id: call.workspace.id, parent_id: machineId }
  return show(call, insert<Job>(call, jobs, { ...place, topic, ready_at, answer }))
}

export function answerTo(call: Call, topic: string, machineId: string, id = '') {
  const job = jobs.find(call.store, id)
  return job?.topic === topic && job.parent_id === machineId ? show(call, job) : gone(jobs.noun)
}
