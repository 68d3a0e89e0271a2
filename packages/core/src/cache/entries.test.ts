import { focusManager, QueryClient, type QueryFunction, QueryObserver } from '@tanstack/react-query'
import { afterEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { holdRereads, inRefreshBatch, interruptFetches, refresh, writeEntry } from './entries.ts'
import { beginEntryWrite } from './entry-write.ts'
import { costlyRead } from './rereads.ts'

const key = ['things', 'a']

/** A fake server whose responses wait until the test releases them. */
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
function show(read: QueryFunction<number>) {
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

  it('are read when they are shown again if a refresh came during a read that was cancelled', async () => {
    const read = vi.fn(({ signal }: { signal: AbortSignal }) => (signal.aborted ? 0 : 1))
    const { client, stop } = show(read)
    await vi.waitFor(() => expect(client.isFetching()).toBe(0))
    void client.refetchQueries({ queryKey: key })
    refresh(client, key)
    stop()
    expect(client.getQueryState(key)).toMatchObject({ fetchStatus: 'idle', isInvalidated: true })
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

  it('keep a change while it is being saved, also when others cause refetches', async () => {
    const server = slowServer()
    const { client, shown } = show(server.read)
    await server.answer(1)
    await vi.waitFor(() => expect(shown()).toBe(1))
    const [first, second] = [2, 3].map((value) => beginEntryWrite<number>(client, key, () => value))
    refresh(client, ['things'])
    first!.end()
    refresh(client, ['things'])
    expect([shown(), server.read.mock.calls.length]).toEqual([3, 1])
    second!.end()
    await server.answer(4)
    await vi.waitFor(() => expect(shown()).toBe(4))
  })

  it('keep their distance when others cause the reads, and wait until somebody looks at the window', async () => {
    vi.useFakeTimers()
    const client = new QueryClient()
    clients.push(client)
    const reads = { plain: 0, costly: 0 }
    const watch = (name: keyof typeof reads, meta?: typeof costlyRead) =>
      new QueryObserver(client, { queryKey: ['things', name], queryFn: () => ++reads[name], meta }).subscribe(() => {})
    const stops = [watch('plain'), watch('costly', costlyRead)]
    const readsDuringEvents = async (seconds: number) => {
      const before = { ...reads }
      for (let n = 0; n < seconds * 10; n++) {
        inRefreshBatch(client, () => refresh(client, ['things']))
        await vi.advanceTimersByTimeAsync(100)
      }
      return [reads.plain - before.plain, reads.costly - before.costly]
    }
    await readsDuringEvents(1)
    expect(await readsDuringEvents(10)).toEqual([10, 2])
    focusManager.setFocused(false)
    expect(await readsDuringEvents(10)).toEqual([10, 0])
    focusManager.setFocused(true)
    await vi.advanceTimersByTimeAsync(0)
    expect(client.getQueryState(['things', 'costly'])?.isInvalidated).toBe(false)
    for (const stop of stops) stop()
    focusManager.setFocused(undefined)
    vi.useRealTimers()
  })

  it("are seldom read for others while they are held, at once for one's own change, and as soon as they are let go", async () => {
    vi.useFakeTimers()
    onTestFinished(() => void vi.useRealTimers())
    const client = new QueryClient()
    clients.push(client)
    const queryFn = vi.fn(() => 1)
    onTestFinished(
      new QueryObserver(client, { queryKey: key, queryFn, meta: { waitsForSight: true } }).subscribe(() => {}),
    )
    const readsWithin = async (ms: number, act: () => void) => {
      queryFn.mockClear()
      act()
      await vi.advanceTimersByTimeAsync(ms)
      return queryFn.mock.calls.length
    }
    const byOthers = () => inRefreshBatch(client, () => refresh(client, key))
    await readsWithin(0, byOthers)
    const letGo = holdRereads(client)
    expect(await readsWithin(4000, byOthers)).toBe(0)
    expect(await readsWithin(0, () => refresh(client, key))).toBe(1)
    expect(await readsWithin(2000, byOthers)).toBe(0)
    expect(await readsWithin(8000, byOthers)).toBe(1)
    expect(await readsWithin(2000, byOthers)).toBe(0)
    expect(await readsWithin(0, letGo)).toBe(1)
  })
})
