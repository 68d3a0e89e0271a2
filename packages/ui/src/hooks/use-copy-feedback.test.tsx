import { Activity } from 'react'
import { expect, it, onTestFinished, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { useCopyFeedback } from './use-copy-feedback.ts'

vi.mock('../lib/clipboard.ts', () => ({ copyText: async () => true }))

function CopyButton() {
  const { copied, copy } = useCopyFeedback()
  return <button onClick={() => void copy('LRK-1')}>{copied ? 'Copied' : 'Copy'}</button>
}

it('stops showing "Copied" after a moment, even if the person switches tabs meanwhile', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const button = <CopyButton />
  const tab = (mode: 'visible' | 'hidden') => <Activity mode={mode}>{button}</Activity>
  const { rerender } = await render(tab('visible'))
  await page.getByText('Copy').click()
  await expect.element(page.getByText('Copied')).toBeVisible()
  await rerender(tab('hidden'))
  await rerender(tab('visible'))
  vi.runAllTimers()
  await expect.element(page.getByText('Copy', { exact: true })).toBeVisible()
})
