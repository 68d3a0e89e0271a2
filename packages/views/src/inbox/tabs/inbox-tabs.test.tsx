import type { InboxTab } from '@quorvel/core/inbox/inbox-selection-store.ts'
import { useState } from 'react'
import { expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { InboxTabs } from './inbox-tabs.tsx'

function Tabs() {
  const [tab, setTab] = useState<InboxTab>('inbox')
  return <InboxTabs tab={tab} onSelect={setTab} unread={2} snoozed={1} />
}

it('keeps the focus on the open tab when an arrow key is pressed several times', async () => {
  await render(<Tabs />)
  const open = () => document.querySelector<HTMLElement>('[aria-selected=true]')
  open()?.focus()
  await userEvent.keyboard('{ArrowRight}')
  await expect.poll(() => open()?.dataset['inboxTab']).toBe('snoozed')
  await userEvent.keyboard('{ArrowRight}')
  await expect.poll(() => open()?.dataset['inboxTab']).toBe('archived')
  expect(open()).toBe(document.activeElement)
})
