/*
 * Runs the prompt twice with a fake message box and compares the recorded options with the French
 * texts. The two failure kinds show which guidance depends on the kind.
 */
import type { MessageBoxOptions } from 'electron'
import { expect, it } from 'vitest'
import { createReloadPrompt, RELOAD_PROMPT_COPY } from './reload-prompt.ts'

it('asks in the person’s language, under the application’s name, with what a report needs', async () => {
  const asked: MessageBoxOptions[] = []
  const prompt = createReloadPrompt(
    (options) => Promise.resolve({ response: asked.push(options) - 1 }),
    () => 'fr-CA',
    () => 'Team $& Co',
  )
  expect(await prompt({ kind: 'unresponsive', context: { desktopRoute: '/login' } })).toBe('reload')
  expect(await prompt({ kind: 'render-process-gone', context: {} })).toBe('dismiss')

  const { title, buttons, defaultId, cancelId, detail } = asked[0]!
  const { fr } = RELOAD_PROMPT_COPY
  // In a replacement string "$$" stands for one dollar sign, so this expects the literal "Team $&
  // Co".
  expect(title).toBe(fr.title.replace('Quorvel', 'Team $$& Co'))
  expect({ buttons, defaultId, cancelId }).toEqual({ buttons: [fr.reload, fr.dismiss], defaultId: 0, cancelId: 1 })
  expect(detail).toMatch(/\n\n.*\nkind: unresponsive\ncontext: \{"desktopRoute":"\/login"\}$/)
  expect(detail).toContain(fr.guidanceMacSample)
  expect(asked[1]!.detail).not.toContain(fr.guidanceMacSample)
})
