import { setColourMode } from '@quorvel/ui/colour-mode.tsx'
import tokens from '@quorvel/ui/tokens.css?raw'
import axe from 'axe-core'
import { page, userEvent, type Locator } from 'vitest/browser'
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import './gallery.css'
import { Gallery } from './gallery.tsx'
import { findCut, findFaint, findHandWrittenColours, focusIsVisible } from './measure.ts'

// Each test checks every element of a long page.
vi.setConfig({ testTimeout: 90_000 })

const main = () => page.getByRole('main').element()

async function open(query: string) {
  history.replaceState(null, '', query)
  await render(<Gallery />)
  await expect.element(page.getByRole('main')).toBeVisible()
  await document.fonts.ready
  await settled() // some parts fade in
}

beforeEach(() => page.viewport(1440, 900))
afterEach(() => {
  document.documentElement.removeAttribute('style')
  history.replaceState(null, '', '?')
})

/**
 * Returns accessibility violations and elements with low contrast. Contrast is measured by `findFaint`, because it also
 * handles transparent layers and borders.
 */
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

/** Resolves when all finite animations have ended. */
async function settled() {
  const ending = document.getAnimations().filter(({ effect }) => effect?.getTiming().iterations !== Infinity)
  // If an element is removed during its animation, `finished` rejects.
  await Promise.allSettled(ending.map(({ finished }) => finished))
}

it('reaches every control by keyboard and always shows where one is', async () => {
  await open('?locale=en')
  const reached = new Set<Element>()
  const unseen: Element[] = []
  const look = ({ target }: FocusEvent) => {
    if (!(target instanceof Element) || reached.has(target)) return
    reached.add(target)
    if (!focusIsVisible(target)) unseen.push(target)
  }
  document.addEventListener('focusin', look)
  onTestFinished(() => document.removeEventListener('focusin', look))
  // Many presses at once, because on a busy machine each call of the browser's driver takes long.
  for (let count = -1; reached.size > count;) {
    count = reached.size
    await userEvent.keyboard('{Tab}'.repeat(25))
  }
  // Skips the menu buttons of rows, which are replaced by another element as soon as they get the focus.
  const markup = (elements: Element[]) =>
    elements.filter(({ isConnected }) => isConnected).map(({ outerHTML }) => outerHTML.slice(0, 160))
  expect(markup(unseen)).toEqual([])
  // In a group of tabs or radio buttons, Tab reaches only one. The arrow keys reach the others.
  const controls = main().querySelectorAll(
    'button:enabled, input:enabled, textarea:enabled, [role=switch], [role=checkbox], a[href]',
  )
  const missed = [...controls].filter(
    (control) =>
      !reached.has(control) &&
      control.checkVisibility() &&
      !control.matches('[tabindex="-1"], [aria-hidden=true], [data-disabled], [contenteditable=true] *'),
  )
  expect(markup(missed)).toEqual([])
})

it('works its controls by keyboard alone', async () => {
  await open('?locale=en')
  const inside = (name: string) => page.getByRole('region', { name, exact: true })
  const [fields, choices, lists] = [inside('Fields'), inside('Choices'), inside('Lists')]
  const press = async (control: Locator, keys: string) => {
    ;(control.element() as HTMLElement).focus()
    await userEvent.keyboard(keys)
  }
  for (const [role, keys] of [
    ['checkbox', ' '],
    ['switch', '{Enter}'],
  ] as const) {
    await press(choices.getByRole(role).first(), keys)
    await expect.element(choices.getByRole(role).first()).toBeChecked()
  }
  await press(choices.getByRole('radio').nth(1), '{ArrowLeft}')
  await expect.element(choices.getByRole('radio').first()).toBeChecked()
  await press(choices.getByRole('tab').first(), '{ArrowRight}{Enter}')
  await expect.element(choices.getByRole('tabpanel')).toHaveTextContent('Board')
  await press(choices.getByRole('button', { name: 'Board' }).first(), ' ')
  await expect.element(choices.getByRole('button', { name: 'Board' }).last()).toHaveAttribute('aria-pressed', 'true')
  await press(choices.getByRole('slider').first(), '{End}')
  await expect.element(choices.getByRole('slider').first()).toHaveValue('100')

  const select = fields.getByRole('combobox').nth(1)
  await press(select, '{Enter}')
  await expect.element(page.getByRole('option', { name: 'Weekly' })).toHaveFocus()
  await userEvent.keyboard('{ArrowUp}{Enter}')
  await expect.element(select).toHaveTextContent('Daily')
  await expect.element(select).toHaveFocus()

  await press(lists.getByRole('button', { name: 'Display options' }), '{Enter}')
  await expect.element(page.getByRole('dialog')).toBeVisible()
  await press(page.getByRole('button', { name: 'Ascending' }), '{Enter}')
  await expect.element(lists.getByRole('row').nth(1)).toHaveTextContent('Otis')
  await press(page.getByRole('dialog').getByRole('switch', { name: 'Status' }), ' {Escape}')
  await expect.element(lists.getByRole('columnheader', { name: 'Status' })).not.toBeInTheDocument()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  await press(lists.getByRole('button', { name: 'Clear selection' }), '{Enter}')
  await expect.poll(() => main().querySelector('[data-slot=collection-batch-bar]')).toBeNull()
})

it('notices a text that is too faint, and one that is cut', async () => {
  await open('?locale=en')
  const style = 'color: var(--border); width: 20px; overflow: hidden'
  main().append(Object.assign(document.createElement('p'), { textContent: 'Unreadable', style }))
  for (const find of [findFaint, findCut]) expect(find(main())).toEqual([expect.stringContaining('Unreadable')])
})

it('declares no component variable, which would cut a theme off from it', async () => {
  await open('?locale=en')
  const list = tokens.slice(tokens.indexOf('Component variables: never declare'))
  // Each line of the list contains variable names, then their default.
  const names = [...list.matchAll(/^ \* {3}(--.+?)(?: {2}|$)/gm)].flatMap(([, line]) => line!.match(/--[\w-]+/g)!)
  expect(names).toContain('--menu-radius')
  const css = [...document.styleSheets].flatMap((sheet) => [...sheet.cssRules].map((rule) => rule.cssText)).join()
  expect(names.filter((name) => new RegExp(`[{;]\\s*${name}:`).test(css))).toEqual([])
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
  await note.click()
  await userEvent.keyboard('Keep the limit{Escape}')
  await page.getByRole('button', { name: 'Keep editing' }).click()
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
  }
  main().append(Object.assign(document.createElement('p'), { textContent: 'Own', style: 'color: #123456' }))
  expect(findHandWrittenColours(main())).toEqual(['color rgb(18, 52, 86) on P ""'])
})
