import { beforeEach, expect, it, onTestFinished } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { setCurrentWorkspace } from '../platform/workspace-identity.ts'
import { useUnsavedTextStore } from './unsaved-text-store.ts'
import { useKeptText } from './use-kept-text.ts'

const switchTo = async (slug: string | null) => {
  setCurrentWorkspace(slug, slug)
  await Promise.resolve()
}

beforeEach(async () => {
  localStorage.clear()
  await switchTo('acme')
  onTestFinished(() => switchTo(null))
})

it('knows that the saved text has changed until the edit is saved or discarded', async () => {
  const { result, rerender, act } = await renderHook((saved: string = 'old') => useKeptText('instructions', 'a', saved))
  await act(() => result.current.edit('mine'))
  await rerender('theirs')
  await act(() => result.current.edit('mine, and more'))
  expect(result.current.isOutdated).toBe(true)
  await act(() => result.current.settle('mine, and more'))
  await rerender('mine, and more')
  await act(() => result.current.edit('new'))
  expect(result.current).toMatchObject({ text: 'new', isOutdated: false })
  await act(() => result.current.discard())
})

it.each([
  { typed: 'sent', left: [] },
  { typed: 'sent, and more', left: ['sent, and more'] },
])('keeps $left if a save ends after a switch and the text is "$typed" by then', async ({ typed, left }) => {
  const { result, act } = await renderHook(() => useKeptText('instructions', 'agent', 'saved'))
  await act(() => result.current.edit('sent'))
  await act(() => result.current.edit(typed))
  await switchTo('other')
  await act(() => result.current.settle('sent'))
  await switchTo('acme')
  expect(Object.values(useUnsavedTextStore.getState().texts).map(({ text }) => text)).toEqual(left)
})
