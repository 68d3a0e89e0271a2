import { setColourMode } from '@quorvel/ui/colour-mode.tsx'
import axe from 'axe-core'
import { page, userEvent } from 'vitest/browser'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import './gallery.css'
import { Gallery } from './gallery.tsx'
import { findCut, findFaint, findHandWrittenColours, focusIsVisible } from './measure.ts'

const main = () => page.getByRole('main').element()

async function open(query: string) {
  history.replaceState(null, '', query)
  await render(<Gallery />)
  await expect.element(page.getByRole('main')).toBeVisible()
  await document.fonts.ready
}

beforeEach(() => page.viewport(1440, 900))
afterEach(() => {
  document.documentElement.removeAttribute('style')
  history.replaceState(null, '', '?')
})

/** What the eye and a screen reader would stumble over. Contrast is measured by `findFaint`, which knows layers and edges. */
async function faults(): Promise<string[]> {
  const { violations } = await axe.run(document.body, {
    rules: { 'color-contrast': { enabled: false }, region: { enabled: false } },
  })
  const barriers = violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html.slice(0, 160)}`))
  return [...barriers, ...findFaint(document.body)]
}

it.each(['light', 'dark'] as const)('is readable by eye and by screen reader, %s', async (mode) => {
  setColourMode(mode)
  await open('?locale=en')
  expect(await faults()).toEqual([])

  await page.getByRole('button', { name: 'Menu', exact: true }).click()
  await userEvent.keyboard('{ArrowDown}')
  await expect.element(page.getByRole('menu')).toBeVisible()
  await settled()
  expect(await faults()).toEqual([])
  await userEvent.keyboard('{Escape}')

  await page.getByRole('button', { name: 'Dialog', exact: true }).click()
  await expect.element(page.getByRole('dialog')).toBeVisible()
  await settled()
  expect(await faults()).toEqual([])
})

/** After all motion that ends. */
async function settled() {
  const ending = document.getAnimations().filter(({ effect }) => effect?.getTiming().iterations !== Infinity)
  // What closes early takes its motion with it.
  await Promise.allSettled(ending.map(({ finished }) => finished))
}

it('reaches every control by keyboard and always shows where one is', { timeout: 90_000 }, async () => {
  await open('?locale=en')
  const reached = new Set<Element>()
  const unseen: string[] = []
  for (;;) {
    await userEvent.tab()
    const at = document.activeElement
    if (!at || at === document.body || reached.has(at)) break
    reached.add(at)
    if (!focusIsVisible(at)) unseen.push(at.outerHTML.slice(0, 160))
  }
  expect(unseen).toEqual([])
  // Of a group of tabs or radio buttons the keyboard reaches one, and the arrow keys the others.
  const controls = main().querySelectorAll(
    'button:enabled, input:enabled, textarea:enabled, [role=switch], [role=checkbox], a[href]',
  )
  const missed = [...controls].filter(
    (control) =>
      !reached.has(control) &&
      control.checkVisibility() &&
      !control.matches('[tabindex="-1"], [aria-hidden=true], [data-disabled], [contenteditable=true] *'),
  )
  expect(missed.map((control) => control.outerHTML.slice(0, 160))).toEqual([])
})

it.each(['ru', 'fr', 'ja'])('fits its words in %s, with large text and at 125 percent', async (locale) => {
  document.documentElement.style.zoom = '1.25'
  await open(`?locale=${locale}&text=16`)
  expect(findCut(main())).toEqual([])
})

it('asks before a half-written note goes', async () => {
  await open('?locale=en')
  await page.getByRole('button', { name: 'Dialog', exact: true }).click()
  const note = page.getByRole('dialog').getByLabelText('Anything it should know?')
  await note.fill('Keep the limit')
  await userEvent.keyboard('{Escape}')
  await page.getByRole('button', { name: 'Keep writing' }).click()
  await expect.element(note).toHaveValue('Keep the limit')
  await userEvent.keyboard('{Escape}')
  await page.getByRole('button', { name: 'Discard' }).click()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
})

it.each(['light', 'dark'] as const)('takes every colour from the theme, in Pop, %s', async (mode) => {
  setColourMode(mode)
  await open('?locale=en&theme=pop')
  const save = page.getByRole('button', { name: 'Save' }).first()
  await expect.element(save).toHaveStyle({ backgroundColor: 'oklch(0.9 0.17 98)' })
  expect(findHandWrittenColours(document.body)).toEqual([])
  for (const name of ['Menu', 'Popover', 'Dialog', 'Toasts']) {
    await page.getByRole('button', { name, exact: true }).click()
    await settled()
    expect(findHandWrittenColours(document.body)).toEqual([])
    await userEvent.keyboard('{Escape}')
    await settled()
    // oxlint-enable no-await-in-loop
  }
  main().append(Object.assign(document.createElement('p'), { textContent: 'Own', style: 'color: #123456' }))
  expect(findHandWrittenColours(main())).toEqual(['color rgb(18, 52, 86) on P ""'])
})
