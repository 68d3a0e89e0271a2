import '@quorvel/ui/styles.css'
import { Dialog, DialogContent, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { Activity, useState } from 'react'
import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { show } from '../../pickers/pickers.test-support.tsx'
import { frame } from '../../../testing/frames.ts'
import { FindBar } from './find-bar.tsx'
import type { SearchableTimeline } from './page-search.ts'
import { useInPageFind } from './use-in-page-find.ts'

const timeline: SearchableTimeline = { units: [], root: () => null, reveal: () => () => {} }

function Issue() {
  const [container, setContainer] = useState<HTMLElement | null>(null)
  const [hasDialog, setHasDialog] = useState(false)
  const find = useInPageFind(container, timeline)
  return (
    <>
      <div ref={setContainer} tabIndex={-1}>
        <button onClick={() => setHasDialog(true)}>Open the transcript</button>
      </div>
      <FindBar find={find} />
      <Dialog open={hasDialog} onOpenChange={setHasDialog}>
        <DialogContent>
          <DialogTitle>Transcript</DialogTitle>
        </DialogContent>
      </Dialog>
    </>
  )
}

function LongIssue() {
  const [container, setContainer] = useState<HTMLElement | null>(null)
  return (
    <>
      <div ref={setContainer} data-testid="issue" style={{ height: 200, overflow: 'auto' }}>
        {[1, 2, 3].map((number) => (
          <p key={number} style={{ height: 600 }}>
            retry
          </p>
        ))}
      </div>
      <FindBar find={useInPageFind(container, timeline)} />
    </>
  )
}

function LongIssueInTab() {
  const [isShown, setShown] = useState(true)
  return (
    <>
      <button onClick={() => setShown(!isShown)}>Tab</button>
      <Activity mode={isShown ? 'visible' : 'hidden'}>
        <LongIssue />
      </Activity>
    </>
  )
}

it('opens by its shortcut, but not behind a dialog', async () => {
  await show(<Issue />)
  await page.getByRole('button', { name: 'Open the transcript' }).click()
  await expect.element(page.getByRole('dialog').getByRole('button')).toHaveFocus()
  await userEvent.keyboard('{Control>}f{/Control}')
  await page.getByRole('dialog').getByRole('button').click()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  await expect.element(page.getByRole('search')).not.toBeInTheDocument()
  await userEvent.keyboard('{Control>}f{/Control}')
  await expect.element(page.getByRole('search').getByRole('textbox')).toHaveFocus()
})

it('closes by Escape, also while the focus is in the issue', async () => {
  await show(<Issue />)
  await userEvent.keyboard('{Control>}f{/Control}')
  await expect.element(page.getByRole('search')).toBeInTheDocument()
  page.getByRole('button', { name: 'Open the transcript' }).element().focus()
  await userEvent.keyboard('{Escape}')
  await expect.element(page.getByRole('search')).not.toBeInTheDocument()
})

it('searches for the first letter, too, if they follow the shortcut at once', async () => {
  await show(<Issue />)
  page.getByRole('button', { name: 'Open the transcript' }).element().focus()
  const field = page.getByRole('search').getByRole('textbox')
  for (const word of ['retry', 'queue']) {
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'f', code: 'KeyF', ctrlKey: true, bubbles: true }))
    await Promise.resolve()
    for (const letter of word) {
      document.execCommand('insertText', false, letter)
      await frame()
    }
    await expect.element(field).toHaveValue(word)
  }
})

it('keeps the active match when the person returns from another tab', async () => {
  await show(<LongIssueInTab />)
  await userEvent.keyboard('{Control>}f{/Control}retry')
  const search = page.getByRole('search')
  await expect.element(search).toHaveTextContent('1 of 3')
  await userEvent.keyboard('{Enter}{Enter}')
  await expect.element(search).toHaveTextContent('3 of 3')
  const scroller = page.getByTestId('issue').element()
  scroller.scrollTop = 700
  const tab = page.getByRole('button', { name: 'Tab', exact: true })
  await tab.click()
  await expect.element(search).not.toBeInTheDocument()
  await tab.click()
  await expect.element(search).toHaveTextContent('3 of 3')
  expect(scroller.scrollTop).toBe(700)
})
