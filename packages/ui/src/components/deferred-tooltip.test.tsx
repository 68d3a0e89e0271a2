/*
 * Tests tooltips in a real browser with the real stylesheet, because focus, hovering and overlap
 * depend on actual layout and input. The tests cover opening and closing around a menu, nested
 * triggers, and presses that pass through a tooltip. They compare the texts of all tooltips in the
 * page and poll, since tooltips come and go with a delay.
 */
import { page, userEvent } from 'vitest/browser'
import { expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import '../styles.css'
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from './dropdown-menu.tsx'
import { DeferredTooltip } from './deferred-tooltip.tsx'
import { TooltipHint } from './tooltip-hint.tsx'

/**
 * Returns every tooltip in the document, so comparing with a list of one text also proves that no
 * second one is open.
 */
const tooltips = () => [...document.querySelectorAll('[data-slot=tooltip-content]')].map((shown) => shown.textContent)

it('comes by keyboard and by pointer, leaves its trigger in place, and makes way for its menu', async () => {
  await render(
    <DropdownMenu>
      <DeferredTooltip
        openOnFocus
        content="More"
        trigger={<DropdownMenuTrigger className="m-16">Actions</DropdownMenuTrigger>}
      />
      <DropdownMenuContent>
        <DropdownMenuItem>Archive</DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>,
  )
  const trigger = page.getByText('Actions')
  // Kept from before the tooltip is first mounted. The `toBe` check below compares the same DOM
  // node, so it fails if mounting the tooltip recreates the trigger.
  const cold = trigger.element()
  await userEvent.tab()
  await expect.poll(tooltips).toEqual(['More'])
  await userEvent.keyboard('{Escape}')
  await expect.poll(tooltips).toEqual([])

  await trigger.hover()
  await expect.poll(tooltips).toEqual(['More'])
  expect(trigger.element()).toBe(cold)
  await trigger.click()
  await expect.element(page.getByRole('menu')).toBeVisible()
  await expect.poll(tooltips).toEqual([])

  // The menu gives the focus back, but the pointer goes on to something else, which a tooltip could cover.
  await page.getByRole('menuitem').click()
  // Waits for the focus first, since its return is what could open the tooltip again. Focus opens
  // it without the hover delay, so the next line reads the page directly.
  await expect.element(trigger).toHaveFocus()
  expect(tooltips()).toEqual([])
})

it('gives way to a tooltip inside its trigger, and comes back', async () => {
  await render(
    <DeferredTooltip
      content="Of the row"
      trigger={
        <div className="mt-40 flex gap-40">
          <span>Title</span>
          <TooltipHint label="Of the button">
            <button type="button">Pin</button>
          </TooltipHint>
        </div>
      }
    />,
  )
  // The third step matters: the pointer returns from `Pin` to `Title` without leaving the outer
  // trigger, so no new enter event can reopen the row's tooltip.
  for (const [text, shown] of [
    ['Title', 'Of the row'],
    ['Pin', 'Of the button'],
    ['Title', 'Of the row'],
  ] as const) {
    await page.getByText(text).hover()
    await expect.poll(tooltips).toEqual([shown])
  }
})

it('lets presses through to what it covers', async () => {
  await render(
    <div className="flex flex-col pt-10">
      <button type="button">Below</button>
      <TooltipHint label="Create a document in this folder" side="top">
        <button type="button">Create</button>
      </TooltipHint>
    </div>,
  )
  // `exact` is needed because the tooltip's label also contains the word `Create`.
  await page.getByText('Create', { exact: true }).hover()
  await expect.poll(tooltips).toEqual(['Create a document in this folder'])
  // Takes the middle of the tooltip: at `x` 100 and a width of 200, the point is 200.
  // `elementFromPoint` skips elements that ignore the pointer, so finding `Below` there shows that
  // a press would reach the button underneath.
  const { x, y, width, height } = document.querySelector('[data-slot=tooltip-content]')!.getBoundingClientRect()
  expect(document.elementFromPoint(x + width / 2, y + height / 2)?.textContent).toBe('Below')
})
