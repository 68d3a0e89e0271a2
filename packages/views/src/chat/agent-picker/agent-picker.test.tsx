/*
 * Tests the button for a new chat and its agent picker in a real browser. A shared helper renders
 * the button, clicks it and returns the mock that records which agent a chat was started with. The
 * tests cover a single agent, the order and search of several, and a list too long to render in
 * full.
 */
import '@quorvel/ui/styles.css'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { agent, openChats } from '../sending/chat-sending.test-support.tsx'
import { NewChatButton } from './new-chat-button.tsx'

/**
 * The click happens before the mock is returned, so a single usable agent has already been
 * reported by then.
 */
async function open(agents: ReturnType<typeof agent>[]) {
  const { wrapper: Wrapper } = await openChats({ agents })
  const onStart = vi.fn()
  await render(
    <Wrapper>
      <NewChatButton agents={agents} userId="ana" onStart={onStart} />
      <Toaster />
    </Wrapper>,
  )
  await page.getByRole('button', { name: 'New chat' }).click()
  return onStart
}

it('starts at once with the only agent, unless nobody would answer', async () => {
  const fern = agent('fern')
  expect(await open([fern])).toHaveBeenCalledExactlyOnceWith(fern)
})
it('says that the only agent has no runtime', async () => {
  const onStart = await open([agent('fern', { runtime_id: '' })])
  await expect.element(page.getByText('This agent has no runtime yet.', { exact: false })).toBeVisible()
  expect(onStart).not.toHaveBeenCalled()
})

it('offers the own agents first, finds others by name, and disables those without a runtime', async () => {
  // Fern is passed second below but expected first, which proves the sorting by owner.
  const [mine, other] = [agent('Fern'), agent('小明', { owner_id: 'jonas' })]
  const onStart = await open([other, mine, agent('Pico', { owner_id: 'jonas', runtime_id: '' })])
  const rows = page.getByRole('option')
  await expect.element(rows.first()).toHaveTextContent('Fern')
  await expect.element(rows.filter({ hasText: 'Pico' })).toBeDisabled()
  // These are the pinyin initials of 小明 (xiao ming). Neither Fern nor Pico matches them.
  await page.getByRole('combobox').fill('xm')
  await expect.poll(() => rows.elements().length).toBe(1)
  await rows.first().click()
  expect(onStart).toHaveBeenCalledExactlyOnceWith(other)
})

it('renders only the visible rows of a long list of agents', async () => {
  await open(Array.from({ length: 300 }, (_, index) => agent(`Agent ${index}`)))
  const rows = page.getByRole('option')
  await expect.element(rows.first()).toHaveTextContent('Agent 0')
  // An upper limit far below 300, not the exact number of rows.
  expect(rows.elements().length).toBeLessThan(60)
  // The arrow key goes to the focused element, so the search field must have the focus first.
  await expect.element(page.getByRole('combobox')).toHaveFocus()
  // Moving up from the first row wraps around to the last, which the list has to scroll to and
  // render.
  await userEvent.keyboard('{ArrowUp}')
  await expect.element(rows.filter({ hasText: 'Agent 299' })).toBeInViewport()
})
