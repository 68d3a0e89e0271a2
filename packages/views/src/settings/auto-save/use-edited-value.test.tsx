/*
 * Runs the hook through one continuous sequence, so each step depends on the state that the steps
 * before it have left. Saved value and record id are props, which lets a rerender stand for a
 * server update or for a switch to another record.
 */
import { expect, it } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { useEditedValue } from './use-edited-value.ts'

it('follows the saved value, and keeps typed text until its own save has arrived', async () => {
  const { result, rerender, act } = await renderHook(
    ({ saved, id }: { saved: string[]; id: string } = { saved: ['a'], id: '1' }) => useEditedValue(saved, id),
  )
  const shown = () => [result.current.value.join(), result.current.edited]
  await rerender({ saved: ['b'], id: '1' })
  expect(shown()).toEqual(['b', false])

  await act(() => result.current.edit(['typed']))
  await rerender({ saved: ['typed'], id: '1' }) // optimistic
  // The held edit is ['typed'], so this confirmation doesn't count for it. If it did, the edit
  // would end here, because the saved value equals it at this moment, and the rollback would show
  // 'b'.
  await act(() => result.current.markSaved(['older']))
  await rerender({ saved: ['b'], id: '1' }) // rolled back
  expect(shown()).toEqual(['typed', true])

  await act(() => result.current.markSaved(['typed']))
  // Marked as saved, but the saved value is still ['b']. Ending the edit now would make the old
  // text flash up.
  expect(shown()).toEqual(['typed', true])
  await rerender({ saved: ['typed'], id: '1' })
  await rerender({ saved: ['elsewhere'], id: '1' })
  expect(shown()).toEqual(['elsewhere', false])

  await act(() => result.current.edit(['for the first']))
  await rerender({ saved: ['second'], id: '2' })
  expect(shown()).toEqual(['second', false])
})
