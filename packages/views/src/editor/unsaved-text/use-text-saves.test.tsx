import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import { WSContext, withoutClient } from '@quorvel/core/realtime/ws-context.ts'
import { useEffect } from 'react'
import { expect, it, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { InWindow } from '../../actors/actors.test-support.tsx'
import { testCache } from '../../testing/test-cache.ts'
import type { TextSaves } from './text-saves.ts'
import { useTextSaves } from './use-text-saves.ts'

setCurrentWorkspace('acme', 'acme')
const client = testCache()
const listeners = new Set<() => void>()
const connection = {
  ...withoutClient,
  collabUrl: '',
  onReconnect(listener: () => void) {
    listeners.add(listener)
    return () => void listeners.delete(listener)
  },
}
const send = vi.fn(({ text }: { text: string }) => Promise.resolve(text))
let saves: TextSaves

function Text({ id }: { id: string }) {
  const shown = useTextSaves({ field: 'description', id, saved: '' }, { read: () => '', send }).saves
  useEffect(() => {
    saves = shown
  }, [shown])
  return null
}
const showing = (id?: string) => (
  <InWindow client={client}>
    <WSContext value={connection}>{id && <Text key={id} id={id} />}</WSContext>
  </InWindow>
)

it('listens for a new connection only while a text is open or unsaved', async () => {
  const { rerender } = await render(showing('1'))
  for (const id of ['2', '3', '4']) await rerender(showing(id))
  expect(listeners.size).toBe(1)

  send.mockRejectedValueOnce(new Error('No connection'))
  saves.add({ text: 'Typed offline', base: '' })
  await rerender(showing())
  await vi.waitFor(() => expect(saves.getState().problem).toBe('failed'))
  const left = saves
  await rerender(showing('4'))
  expect(saves).toBe(left)
  await rerender(showing())

  for (const reconnected of listeners) reconnected()
  await vi.waitFor(() => expect(listeners.size).toBe(0))
  expect(send).toHaveBeenCalledTimes(2)
  await rerender(showing('4'))
  expect(saves).not.toBe(left)
})
