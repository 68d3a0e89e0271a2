import { QueryClient, QueryObserver } from '@tanstack/react-query'
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { useFakeApi } from '../issues/testing/fake-api.ts'
import { createQueryClient } from '../platform/query-client.ts'
import { getRequestWorkspace, setCurrentWorkspace } from '../platform/workspace-identity.ts'
import { resolveRuntimeLocalSkillImport, resolveRuntimeLocalSkills, runtimeLocalSkillsOptions } from './local-skills.ts'
import { refreshRuntimeModels, resolveRuntimeModels, runtimeModelsOptions } from './runtime-models.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** The job's result or error. */
async function outcomeOf(job: Promise<unknown>) {
  const settled = job.catch((error: Error) => error.message)
  await vi.advanceTimersByTimeAsync(200_000)
  return settled
}

const noModels = { models: [], unavailable_models: [], supported: true, cached: false }
const noSkills = { skills: [], supported: true, mcp_servers: [], mcp_supported: false }
const skill = { id: 's' }
const request = { skill_key: 'k', name: 'Deploy', supports_conflict: true }

it.each([
  [{ status: 'completed' }, expect.objectContaining({ models: [], supported: true })],
  [{ status: 'failed', error: 'no login' }, 'no login'],
  [{ status: 'failed', error: '' }, 'model discovery failed (status: failed)'],
  [{ status: 'conflict' }, 'model discovery failed (status: conflict)'],
  [{ status: 'running' }, 'model discovery timed out'],
])('listing models that ends with %o', async (end, outcome) => {
  useFakeApi({
    initiateListModels: () => Promise.resolve({ id: 'job', status: 'pending', ...noModels }),
    getListModelsResult: (_runtime: string, id: string) => Promise.resolve({ id, ...noModels, ...end }),
  })
  expect(await outcomeOf(resolveRuntimeModels('r'))).toEqual(outcome)
})

it('asks for the result in the workspace of the job, although the window has switched to another one', async () => {
  onTestFinished(() => setCurrentWorkspace(null, null))
  setCurrentWorkspace('acme', 'w1')
  const asked: unknown[] = []
  useFakeApi({
    initiateListModels: async () => ({ id: 'job', status: 'pending', ...noModels }),
    async getListModelsResult(_runtime: string, id: string) {
      asked.push(getRequestWorkspace().slug)
      return { id, ...noModels, status: 'completed' }
    },
  })
  const outcome = outcomeOf(resolveRuntimeModels('r'))
  setCurrentWorkspace('other', 'w2')
  await outcome
  expect(asked).toEqual(['acme'])
})

it.each([
  [{ status: 'conflict' }, expect.objectContaining({ skills: [] })],
  [{ status: 'timeout' }, 'runtime local skill discovery failed'],
])('listing skills that ends with %o', async (end, outcome) => {
  useFakeApi({ initiateListLocalSkills: () => Promise.resolve({ id: 'job', ...noSkills, ...end }) })
  expect(await outcomeOf(resolveRuntimeLocalSkills('r'))).toEqual(outcome)
})

it.each([
  [{ status: 'conflict', skill }, 'runtime local skill import conflict missing details'],
  [
    { status: 'conflict', conflict: { can_overwrite: true } },
    { status: 'conflict', conflict: { can_overwrite: true } },
  ],
  [{ status: 'timeout', error: 'asleep' }, 'asleep'],
  [{ status: 'completed' }, 'runtime local skill import did not return a skill'],
  [
    { status: 'completed', skill, action: 'overwrite' },
    { status: 'updated', skill },
  ],
  [
    { status: 'completed', skill },
    { status: 'created', skill },
  ],
])('importing a skill that ends with %o', async (end, outcome) => {
  useFakeApi({ initiateImportLocalSkill: () => Promise.resolve({ id: 'job', ...end }) })
  expect(await outcomeOf(resolveRuntimeLocalSkillImport('r', request))).toEqual(outcome)
})

describe('a slow server', () => {
  it('is asked again only after it has answered', async () => {
    const ask = vi.fn(() => new Promise(() => {}))
    useFakeApi({
      initiateListModels: () => Promise.resolve({ id: 'job', status: 'pending', ...noModels }),
      getListModelsResult: ask,
    })
    void resolveRuntimeModels('r')
    await vi.advanceTimersByTimeAsync(30_000)
    expect(ask).toHaveBeenCalledTimes(1)
  })
})

it('models that are listed again stand where everybody reads them', async () => {
  const initiateListModels = vi.fn((_runtime: string, { force = false }: { force?: boolean }) =>
    Promise.resolve({ id: 'job', status: 'completed', ...noModels, models: [{ id: force ? 'new' : 'old' }] }),
  )
  useFakeApi({ initiateListModels })
  const cache = new QueryClient()
  const observer = new QueryObserver(cache, runtimeModelsOptions('r'))
  const stop = observer.subscribe(() => {})
  await vi.advanceTimersByTimeAsync(0)
  expect(observer.getCurrentResult().data?.models).toEqual([{ id: 'old' }])
  await refreshRuntimeModels(cache, 'r')
  expect(observer.getCurrentResult().data?.models).toEqual([{ id: 'new' }])
  stop()
  cache.clear()
})

it("a machine's skills are listed again for whoever comes back later", async () => {
  const initiateListLocalSkills = vi.fn(() => Promise.resolve({ id: 'job', status: 'completed', ...noSkills }))
  useFakeApi({ initiateListLocalSkills })
  const cache = createQueryClient()
  const visit = async () => {
    const leave = new QueryObserver(cache, runtimeLocalSkillsOptions('r')).subscribe(() => {})
    await vi.advanceTimersByTimeAsync(0)
    leave()
    return initiateListLocalSkills.mock.calls.length
  }
  expect([await visit(), await visit()]).toEqual([1, 1])
  await vi.advanceTimersByTimeAsync(61_000)
  expect(await visit()).toBe(2)
  cache.clear()
})
