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
