import { expect, it, vi } from 'vitest'
import { createQuitQuestion } from './quit-question.ts'

it.each([{ action: 'quits' }, { action: 'installs an update' }])(
  'asks one window after the other, and $action only when no text is left',
  async ({ action }) => {
    const unsaved = new Set(['first', 'second'])
    const asked: string[] = []
    const ended = vi.fn()
    const quit = () => {
      let isPrevented = false
      question.beforeQuit({ preventDefault: () => (isPrevented = true) })
      if (!isPrevented) ended()
    }
    const question = createQuitQuestion({
      windows: () => ['empty', 'first', 'second'],
      isAsking: (window) => {
        if (unsaved.has(window)) asked.push(window)
        return Promise.resolve(unsaved.has(window))
      },
      quit,
    })
    const attempt = action === 'quits' ? quit : () => void question.askBefore(ended)
    const nextAsked = async () => {
      await vi.waitFor(() => expect(asked.length).toBeGreaterThan(0))
      expect(ended).not.toHaveBeenCalled()
      return asked.splice(0)
    }
    attempt()
    attempt() // the key repeats
    expect(await nextAsked()).toEqual(['first'])
    attempt() // a new attempt, after the person chose to keep editing
    expect(await nextAsked()).toEqual(['first'])
    unsaved.delete('first')
    question.goOn()
    expect(await nextAsked()).toEqual(['second'])
    unsaved.delete('second')
    question.goOn()
    await vi.waitFor(() => expect(ended).toHaveBeenCalledOnce())
  },
)
