import '@quorvel/ui/styles.css'
import { issueKeys } from '@quorvel/core/issues/keys.ts'
import { Activity } from 'react'
import { expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { page, userEvent } from 'vitest/browser'
import { testCache } from '../../../testing/test-cache.ts'
import { comment, serveTimeline, TimelinePage } from '../timeline.test-support.tsx'

it('keeps the editor of a comment when its thread is resolved while the page is hidden', async () => {
  const cache = testCache()
  const server = serveTimeline([comment('root')])
  const content = <TimelinePage cache={cache} />
  const tab = (mode: 'visible' | 'hidden') => <Activity mode={mode}>{content}</Activity>
  const { rerender } = await render(tab('visible'))
  await page.getByText('Text of root').hover()
  await page.getByRole('button', { name: 'More actions' }).click()
  await page.getByRole('menuitem', { name: 'Edit' }).click()
  const editor = page.getByRole('textbox', { name: 'Write a comment' })
  await expect.element(editor).toHaveFocus()
  await userEvent.keyboard('{Control>}{End}{/Control}, half')
  await rerender(tab('hidden'))
  server.entries = [comment('root', { resolved_at: '2026-01-01T10:00:00Z', revision: 2 })]
  cache.setQueryData(issueKeys.timeline('i'), server.entries)
  await rerender(tab('visible'))
  await editor.click()
  await userEvent.keyboard('{Control>}{End}{/Control} a word')
  await expect.element(editor).toHaveTextContent('Text of root, half a word')
})
