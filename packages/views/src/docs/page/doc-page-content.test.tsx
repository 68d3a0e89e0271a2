import '@quorvel/ui/styles.css'
import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { show } from '../../issues/pickers/pickers.test-support.tsx'
import { ScrollRestorationProvider, type ScrollRestorationAdapter } from '../../platform/scroll-restoration.tsx'
import { DocPageContent } from './doc-page-content.tsx'

const content = Array.from({ length: 60 }, (_, index) => `Paragraph ${index}`).join('\n\n')
const server = {
  getDoc: async () => ({ id: 'd', title: 'Long', content, revision: 1, versionCount: 1 }),
  listDocTree: async () => ({ docs: [], folders: [] }),
  listDocComments: async () => [],
  listDocTaskRuns: async () => [],
  createDocCollabTicket: async () => ({ enabled: false }),
}

it('reopens a document where it was left', async () => {
  const adapter: ScrollRestorationAdapter = { get: (key) => (key === 'doc' ? { top: 700 } : undefined) }
  await show(
    <ScrollRestorationProvider adapter={adapter}>
      <div style={{ height: 400 }}>
        <DocPageContent docId="d" />
      </div>
    </ScrollRestorationProvider>,
    { server },
  )
  await expect.element(page.getByRole('textbox', { name: 'Text', exact: true })).toBeInTheDocument()
  const scroller = () => document.querySelector('[data-tab-scroll-root=doc]')
  // The browser's scroll anchoring can shift the position by a pixel if the height of the text above changes slightly.
  await expect.poll(() => Math.abs(scroller()!.scrollTop - 700)).toBeLessThanOrEqual(1)
})

it('goes on at the start of the text when Enter ends the title', async () => {
  await show(<DocPageContent docId="d" />, { server })
  const text = page.getByRole('textbox', { name: 'Text', exact: true })
  await expect.element(text).toBeInTheDocument()
  await page.getByRole('textbox', { name: 'Title' }).click()
  await userEvent.keyboard('{Enter}')
  await expect.element(text).toHaveFocus()
  await userEvent.keyboard('First: ')
  await expect.element(text.getByText('First: Paragraph 0', { exact: true })).toBeInTheDocument()
})

it('undoes pasting several lines into the title', async () => {
  await show(<DocPageContent docId="d" />, { server })
  await expect.element(page.getByRole('textbox', { name: 'Text', exact: true })).toBeInTheDocument()
  const title = page.getByRole('textbox', { name: 'Title' })
  await title.click()
  await userEvent.keyboard('{End} plan ')
  const clipboardData = new DataTransfer()
  clipboardData.setData('text/plain', 'for\n2027\n')
  title.element().dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
  await expect.element(title).toHaveValue('Long plan for 2027')
  await userEvent.keyboard('{Control>}z{/Control}')
  await expect.element(title).toHaveValue('Long plan ')
})
