import { QueryClient, QueryObserver } from '@tanstack/react-query'
import { afterEach, describe, expect, it, vi } from 'vitest'
import { inRefreshBatch, interruptFetches, refresh, writeEntry } from './entries.ts'

const key = ['things', 'a']

/** A server whose answers wait until the test lets them go. */
function slowServer() {
  const waiting: ((value: number) => void)[] = []
  return {
    read: vi.fn(() => new Promise<number>((resolve) => waiting.push(resolve))),
    answer: async (value: number) => {
      await vi.waitFor(() => expect(waiting.length).toBeGreaterThan(0))
      waiting.shift()?.(value)
    },
  }
}

const clients: QueryClient[] = []
function show(read: () => Promise<number>) {
  const client = new QueryClient({ defaultOptions: { queries: { retry: false, staleTime: Infinity } } })
  clients.push(client)
  const stop = new QueryObserver(client, { queryKey: key, queryFn: read }).subscribe(() => {})
  return { client, stop, shown: () => client.getQueryData(key) }
}
afterEach(() => {
  for (const client of clients.splice(0)) client.clear()
})

describe('cached entries', () => {
  it('stay stale when they are written', () => {
    const client = new QueryClient()
    clients.push(client)
    client.setQueryData(key, 1)
    refresh(client, ['things'])
    writeEntry(client, key, 2)
    expect(client.getQueryState(key)).toMatchObject({ data: 2, isInvalidated: true })
  })

  it('are read once more when a refresh came during a read', async () => {
    const server = slowServer()
    const { client, shown } = show(server.read)
    for (let i = 0; i < 20; i++) refresh(client, ['things'])
    await server.answer(1)
    await server.answer(2)
    await vi.waitFor(() => expect(shown()).toBe(2))
    expect(server.read).toHaveBeenCalledTimes(2)
    expect(client.getQueryState(key)?.isInvalidated).toBe(false)
  })

  it('are read once for a whole batch, also when the work throws', async () => {
    const server = slowServer()
    const { client, shown } = show(server.read)
    await server.answer(1)
    await vi.waitFor(() => expect(shown()).toBe(1))
    expect(() =>
      inRefreshBatch(client, () => {
        refresh(client, ['things'])
        refresh(client, ['things'])
        expect(server.read).toHaveBeenCalledTimes(1)
        throw new Error('broken')
      }),
    ).toThrow('broken')
    await server.answer(2)
    await vi.waitFor(() => expect(shown()).toBe(2))
    expect(server.read).toHaveBeenCalledTimes(2)
  })

  it('load after an interrupted first read', async () => {
    const server = slowServer()
    const { client, shown } = show(server.read)
    const reads = interruptFetches(client, [['things']])
    await server.answer(1)
    expect(shown()).toBeUndefined()
    reads.resume()
    await server.answer(2)
    await vi.waitFor(() => expect(shown()).toBe(2))
  })
})
