/*
 * Tests the reaction bar in a real browser, together with the emoji picker it contains. Each test
 * renders the bar through `show` and checks the returned `onToggle` spy or the buttons on the
 * page. The picker tests go the whole way from the trigger through the popover to the search
 * field.
 */
import { page, userEvent } from 'vitest/browser'
import { expect, it, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import '../../styles.css'
import { ReactionBar } from './reaction-bar.tsx'

/**
 * Two people share the thumbs up, which must become one group with count 2. The agent has the same
 * id as the current user but another type, so its reaction must not appear as pressed. The last
 * entry starts with an emoji but continues as text.
 */
const reactions = [
  { emoji: '👍', actor_type: 'member', actor_id: 'ana' },
  { emoji: '🎉', actor_type: 'agent', actor_id: 'me' },
  { emoji: '👍', actor_type: 'member', actor_id: 'me' },
  { emoji: '✅ Approved by Ana', actor_type: 'member', actor_id: 'eve' },
]

async function show(shown = reactions) {
  const onToggle = vi.fn<(emoji: string) => void>()
  // Names are the plain ids, so a tooltip for Ana and the current user reads "ana, me".
  await render(
    <ReactionBar reactions={shown} onToggle={onToggle} currentUserId="me" getActorName={(_type, id) => id} />,
  )
  return onToggle
}

it('groups reactions, names their authors, and ignores reactions that aren’t emojis', async () => {
  const onToggle = await show()
  await expect.element(page.getByRole('button', { name: '👍 2' })).toHaveAttribute('aria-pressed', 'true')
  await expect.element(page.getByRole('button', { name: '🎉 1' })).toHaveAttribute('aria-pressed', 'false')
  await expect.element(page.getByText('Approved')).not.toBeInTheDocument()
  // Focus alone must open the tooltip, and the same focused button then reacts to Enter.
  await userEvent.tab()
  await expect.element(page.getByText('ana, me')).toBeVisible()
  await userEvent.keyboard('{Enter}')
  expect(onToggle).toHaveBeenCalledExactlyOnceWith('👍')
})

it('shows a limited number of emojis, and always those of the current user', async () => {
  const emojis = Array.from({ length: 300 }, (_, index) => String.fromCodePoint(0x1f400 + index))
  const others = emojis.map((emoji) => ({ emoji, actor_type: 'member', actor_id: 'eve' }))
  // The second reaction to the emoji at index 200 is by the current user, so it must be shown with
  // count 2 although it comes late in the list.
  await show([...others, { emoji: emojis[200]!, actor_type: 'member', actor_id: 'me' }])
  await expect.element(page.getByRole('button', { name: `${emojis[200]} 2` })).toHaveAttribute('aria-pressed', 'true')
  await expect.element(page.getByRole('button', { name: emojis[0]! })).toBeVisible()
  // `aria-pressed` is what the bar sets on its reaction buttons, so this counts the displayed
  // groups.
  expect(document.querySelectorAll('[aria-pressed]').length).toBeLessThan(150)
})

it('finds any emoji by its name, and opens with the few at hand the next time', async () => {
  const onToggle = await show()
  // The two valid groups are the buttons 0 and 1, so the button that opens the picker has index 2.
  const add = page.getByRole('button').nth(2)
  await add.click()
  // The last button of the popover follows the quick emojis and shows all others.
  await page.getByRole('dialog').getByRole('button').last().click()
  await page.getByRole('searchbox').fill('octopus')
  await page.getByRole('option', { name: 'octopus' }).click()
  expect(onToggle).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('🐙'))
  // Waits until the popover has gone, so that the next click opens it again.
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  await add.click()
  await expect.element(page.getByRole('button', { name: '🚀' })).toBeVisible()
})

it('selects the best match of a search by keyboard', async () => {
  const onToggle = await show()
  await page.getByRole('button').nth(2).click()
  await page.getByRole('dialog').getByRole('button').last().click()
  const search = page.getByRole('searchbox')
  await search.fill('thumbs')
  await expect.element(page.getByRole('option', { name: 'thumbs up' })).toHaveAttribute('aria-selected', 'true')
  await userEvent.keyboard('{ArrowRight}')
  await expect.element(page.getByRole('option', { name: 'thumbs down' })).toHaveAttribute('aria-selected', 'true')
  // The highlight was on the second result. New text must move it back to the first, or Enter
  // would miss the rocket.
  await search.fill('rocket')
  await userEvent.keyboard('{Enter}')
  // Compares all calls, so an additional selection by the library's own key handling would fail
  // the test.
  expect(onToggle.mock.calls).toEqual([['🚀']])
})
