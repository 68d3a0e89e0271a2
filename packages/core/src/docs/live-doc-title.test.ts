import { QueryClient } from '@tanstack/react-query'
import { afterEach, expect, it, vi } from 'vitest'
import { api } from '../api/client.ts'
import type { Doc } from '../api/endpoints/docs.ts'
import { LiveDocTitle } from './live-doc-title.ts'

vi.mock('../api/client.ts', () => ({ api: { updateDoc: vi.fn(), here: () => api } }))

afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

it('follows the document again once the typed title is saved and the field has lost focus', async () => {
  const doc = { id: 'd1', title: 'Plan', content: '', revision: 1 } as Doc
  vi.stubGlobal('navigator', {})
  vi.mocked(api.updateDoc).mockImplementation(async (_id, update) => ({ ...doc, ...update, revision: 2 }))
  const title = new LiveDocTitle(new QueryClient(), 'w1', doc)
  title.follow(doc, true)
  title.change('Better plan')
  title.blur()
  expect(title.getView().value).toBe('Better plan')
  await vi.waitFor(() => expect(api.updateDoc).toHaveResolved())
  expect(title.getView().value).toBe('Better plan')
  title.follow({ ...doc, title: 'Renamed by Ana', revision: 3 }, true)
  expect(title.getView().value).toBe('Renamed by Ana')
})

it('does not send a title that was changed back after somebody else has renamed the document', async () => {
  vi.stubGlobal('navigator', {})
  vi.useFakeTimers()
  const doc = { id: 'd1', title: 'Plan', content: '', revision: 1 } as Doc
  vi.mocked(api.updateDoc).mockClear()
  const title = new LiveDocTitle(new QueryClient(), 'w1', doc)
  title.follow(doc, true)
  title.change('Plans')
  title.change('Plan')
  title.follow({ ...doc, title: 'Renamed by Ana', revision: 2 }, true)
  await vi.runAllTimersAsync()
  title.blur()
  expect(title.getView().value).toBe('Renamed by Ana')
  expect(api.updateDoc).not.toHaveBeenCalled()
})

it('keeps what somebody else adds to the saved title while the field still has the focus', async () => {
  vi.stubGlobal('navigator', {})
  const doc = { id: 'd1', title: 'Plan', content: '', revision: 1 } as Doc
  vi.mocked(api.updateDoc).mockResolvedValue({ ...doc, title: 'Plan for', revision: 2 })
  const title = new LiveDocTitle(new QueryClient(), 'w1', doc)
  title.follow(doc, true)
  title.change('Plan for ')
  await title.send()
  title.follow({ ...doc, title: 'Plan for', revision: 2 }, true)
  expect(title.getView().value).toBe('Plan for ')
  title.follow({ ...doc, title: 'Our plan for', revision: 3 }, true)
  expect(title.getView().value).toBe('Our plan for')
})

it('hands over only a title that was changed', () => {
  vi.stubGlobal('navigator', {})
  const doc = { id: 'd1', title: 'Plan', content: '', revision: 1 } as Doc
  const title = new LiveDocTitle(new QueryClient(), 'w1', doc)
  for (const typed of ['Plans', 'Plan']) title.change(typed)
  title.follow({ ...doc, title: 'Renamed by Ana', revision: 2 }, false)
  expect(title.take()).toBeUndefined()
  // A space at the end is kept, because the next word may follow.
  title.change('Renamed by Ana ')
  expect(title.take()).toBe('Renamed by Ana ')
})

it('reports no failure for a title that was changed back', async () => {
  vi.stubGlobal('navigator', {})
  vi.mocked(api.updateDoc).mockRejectedValueOnce(new Error('No connection'))
  const doc = { id: 'd1', title: 'Plan', content: '', revision: 1 } as Doc
  const title = new LiveDocTitle(new QueryClient(), 'w1', doc)
  title.follow(doc, true)
  title.change('Plans')
  await title.send()
  expect(title.getView().failed).toBe(true)
  title.change('Plan')
  expect(title.getView().failed).toBe(false)
})

it.each([
  { request: 'succeeds', sent: ['Plans', 'Plan'] },
  { request: 'fails', sent: ['Plans'] },
])(
  'keeps a title that is changed back while the changed one is being saved, if that $request',
  async ({ request, sent }) => {
    vi.stubGlobal('navigator', {})
    vi.useFakeTimers()
    const doc = { id: 'd1', title: 'Plan', content: '', revision: 1 } as Doc
    vi.mocked(api.updateDoc).mockReset()
    vi.mocked(api.updateDoc).mockImplementation(async (_id, update) => {
      await new Promise((resolve) => setTimeout(resolve, 1000))
      if (request === 'fails') throw new Error('No connection')
      return { ...doc, ...update, revision: 2 }
    })
    const title = new LiveDocTitle(new QueryClient(), 'w1', doc)
    title.follow(doc, true)
    title.change('Plans')
    await vi.advanceTimersByTimeAsync(700)
    title.change('Plan')
    title.blur()
    await vi.runAllTimersAsync()
    expect(vi.mocked(api.updateDoc).mock.calls.map(([, update]) => update)).toMatchObject(
      sent.map((name) => ({ title: name })),
    )
    title.follow({ ...doc, title: 'Renamed by Ana', revision: 4 }, true)
    expect(title.getView().value).toBe('Renamed by Ana')
  },
)
