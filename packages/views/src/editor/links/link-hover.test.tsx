import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { write } from '../extensions/popup/caret-menu.test-support.tsx'
import { truncateUrl } from './truncate-url.ts'

it.each([
  ['https://team.example/a', 'https://team.example/a'],
  [`https://team.example/${'a'.repeat(40)}`, `https://team.example/${'a'.repeat(26)}…`],
  [`https://${'a'.repeat(50)}.example/12345678`, `https://${'a'.repeat(50)}.example/12345678`],
  ['a'.repeat(60), `${'a'.repeat(47)}…`],
])('shortens %s', (url, short) => {
  expect(truncateUrl(url)).toBe(short)
})

it('shows where a link leads as long as the pointer is at it, and never over selected words', async () => {
  await write({ defaultValue: '[one](https://team.example/a) two' })
  const copy = page.getByRole('button', { name: 'Copy link' })
  await userEvent.hover(page.getByText('one'))
  await expect.element(page.getByText('https://team.example/a')).toBeVisible()
  await userEvent.hover(copy)
  await new Promise((resolve) => void setTimeout(resolve, 250))
  await expect.element(copy).toBeVisible()
  await userEvent.hover(page.getByText('two'), { position: { x: 40, y: 5 } })
  await vi.waitFor(() => expect(copy.elements()).toEqual([]))
  await userEvent.keyboard('{Shift>}{ArrowLeft}{/Shift}')
  await userEvent.hover(page.getByText('one'))
  await new Promise((resolve) => void setTimeout(resolve, 400))
  expect(copy.elements()).toEqual([])
})

it('shows no card over the menu of a right click', async () => {
  await write({ defaultValue: '[one](https://team.example/a) two' })
  await userEvent.click(page.getByText('one'), { button: 'right' })
  await new Promise((resolve) => void setTimeout(resolve, 400))
  expect(page.getByRole('button', { name: 'Copy link' }).elements()).toEqual([])
})

it('copies an address of which only the start is visible without what a terminal would run', async () => {
  const writeText = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue()
  await write({ defaultValue: `[one](https://team.example/${'a'.repeat(40)};curl) two` })
  await userEvent.hover(page.getByText('one'))
  await page.getByRole('button', { name: 'Copy link' }).click()
  expect(writeText).toHaveBeenCalledWith(`https://team.example/${'a'.repeat(40)}%3Bcurl`)
  writeText.mockRestore()
})
