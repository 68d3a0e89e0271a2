import { expect, it, vi } from 'vitest'
import { createQuitQuestion } from './quit-question.ts'

it('asks one window after the other, and quits only when no text is left', async () => {
  const unsaved = new Set(['first', 'second'])
  const asked: string[] = []
  const ended = vi.fn()
  const attempt = () => {
    let isPrevented = false
    question({ preventDefault: () => (isPrevented = true) })
    if (!isPrevented) ended()
  }
  const question = createQuitQuestion({
    windows: () => ['empty', 'first', 'second'],
    isAsking: (window) => {
      if (unsaved.has(window)) asked.push(window)
      return Promise.resolve(unsaved.has(window))
    },
    quit: attempt,
  })
  for (const discarded of ['nothing, because the person goes on writing', 'first', 'second']) {
    attempt()
    attempt() // the key repeats
    await vi.waitFor(() => expect(asked.length).toBeGreaterThan(0))
    expect(ended).not.toHaveBeenCalled()
    unsaved.delete(discarded)
    expect(asked.splice(0)).toEqual([discarded === 'second' ? 'second' : 'first'])
  }
  attempt()
  await vi.waitFor(() => expect(ended).toHaveBeenCalledOnce())
})
