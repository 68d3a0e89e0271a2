/*
 * Tests the input for a property's value in a real browser, with clicks and key presses. Each test
 * opens the editor for a made-up property, acts on it and compares what `onChange` received, where
 * undefined stands for clearing the value. The first tests cover choosing and single typed values,
 * the later ones lists with slow or refused requests, read-only properties and refused addresses.
 */
import '@quorvel/ui/styles.css'
import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import { noteWithoutAnswer } from '@quorvel/core/api/wordless-failure.ts'
import { page, userEvent } from 'vitest/browser'
import { expect, it, vi } from 'vitest'
import { show } from '../issues/pickers/pickers.test-support.tsx'
import { CustomPropertyValueInput } from './custom-property-value-input.tsx'

/**
 * The options' ids equal their names, so expected values read like the labels. Overrides are
 * shallow: a `config` in `fields` replaces the default options entirely.
 */
const makeProperty = (type: string, fields: Partial<Property> = {}): Property => ({
  id: 'p',
  name: 'Platform',
  description: '',
  icon: '',
  type,
  config: { options: ['Browser', 'Phone'].map((name) => ({ id: name, name, color: '#3b82f6' })) },
  archived: false,
  usage_count: 0,
  updated_at: '',
  ...fields,
})

/**
 * Renders once with a fixed `value`. Nothing feeds the result of `onChange` back, so the input
 * sees the original value for the whole test, even after a successful save.
 */
async function open(property: Property, value: unknown, onChange = vi.fn<(next: unknown) => void | Promise<void>>()) {
  await show(<CustomPropertyValueInput property={property} value={value} onChange={onChange} defaultOpen />)
  return onChange
}
/** The accessible name of a member's row starts with that of the avatar. */
const option = (name: string) => page.getByRole('option', { name: new RegExp(`(^|\\s)${name}$`) })

// Each row has the property type, the value before, the option to click and the value expected.
// Clicking a chosen entry removes it: `['Phone']` minus Phone would be an empty list, so undefined
// is expected.
it.each([
  ['an option', 'select', 'gone', 'Browser', 'Browser'],
  ['one more option, and keeps one that the property has lost', 'multi_select', ['gone'], 'Phone', ['gone', 'Phone']],
  ['no value in place of an empty list', 'multi_select', ['Phone'], 'Phone', undefined],
  ['an answer', 'checkbox', true, 'No', false],
  ['a member', 'actor', undefined, 'Priya Raman', 'member:priya'],
  ['no member in place of an empty list', 'multi_actor', ['member:priya'], 'Priya Raman', undefined],
  ['nothing', 'select', 'Phone', 'None', undefined],
])('chooses %s', async (_what, type, value, pressed, chosen) => {
  const onChange = await open(makeProperty(type), value)
  await option(pressed).click()
  // Comparing the complete list of calls also proves that one click causes exactly one call.
  expect(onChange.mock.calls).toEqual([[chosen]])
})

it('takes no more than fifty options', async () => {
  // Makes options 0 to 50. The first 50, with ids 0 to 49, are chosen below, so Option 50 is the
  // one left over, and it must be disabled.
  const options = Array.from({ length: 51 }, (_, n) => ({ id: `${n}`, name: `Option ${n}`, color: '' }))
  const chosen = options.slice(0, 50).map(({ id }) => id)
  await open(makeProperty('multi_select', { config: { options } }), chosen)
  await userEvent.keyboard('Option 50')
  await expect.element(option('Option 50')).toBeDisabled()
})

// The last column lists the expected calls. Enter and Tab both save, Escape doesn't. Clearing a 3
// sends undefined, but blanks over no value send nothing, as there is nothing to clear.
it.each([
  ['number', 3, '4.5', 'Enter', [[4.5]]],
  ['number', 3, '', 'Enter', [[undefined]]],
  ['number', 3, '4.5', 'Tab', [[4.5]]],
  ['number', 3, '4.5', 'Escape', []],
  ['text', undefined, '  ', 'Enter', []],
  ['url', undefined, ' team.example ', 'Enter', [['team.example']]],
])('ends a typed %s over %s: "%s" and %s', async (type, value, typed, key, calls) => {
  const onChange = await open(makeProperty(type), value)
  const field = page.getByLabelText('Platform')
  await field.clear()
  if (typed) await userEvent.type(field, typed)
  await userEvent.keyboard(`{${key}}`)
  // The editor has to close in every row, including those that save nothing.
  await expect.element(field).not.toBeInTheDocument()
  expect(onChange.mock.calls).toEqual(calls)
})

it('adds and removes links, and keeps what the server refuses in the field', async () => {
  const onChange = vi.fn<(next: unknown) => Promise<void>>(() => Promise.reject(new Error('Too many links')))
  await open(makeProperty('multi_url'), ['https://a.example'], onChange)
  const field = page.getByRole('textbox')
  await expect.element(field).toHaveFocus()
  // An address without a scheme is turned down before any request, as the check for no calls below
  // shows.
  await userEvent.type(field, 'team.example{Enter}')
  await expect.element(page.getByRole('alert')).toHaveTextContent('Links begin with')
  // A link that is already in the list is dropped silently: the field empties, but `onChange`
  // isn't called.
  await field.fill('https://a.example')
  await userEvent.keyboard('{Enter}')
  await expect.element(field).toHaveValue('')
  expect(onChange).not.toHaveBeenCalled()

  await userEvent.type(field, 'HTTPS://b.example{Enter}')
  await expect.element(page.getByRole('alert')).toHaveTextContent('Too many links')
  await expect.element(field).toHaveValue('HTTPS://b.example')
  await page.getByRole('button', { name: 'Remove https://a.example' }).click()
  // The second call is undefined, not a list with the refused link. Removing the only saved link
  // therefore starts from the saved value, without the entry that was turned down.
  expect(onChange.mock.calls).toEqual([[['https://a.example', 'HTTPS://b.example']], [undefined]])
})

it('leaves a refused entry to the next request, which contains it, too', async () => {
  // The test settles this promise itself, to make the refusal arrive at a chosen moment in the
  // middle of typing.
  const refusal = Promise.withResolvers<never>()
  const onChange = vi.fn<() => Promise<void>>().mockReturnValueOnce(refusal.promise).mockResolvedValue()
  await open(makeProperty('multi_text'), undefined, onChange)
  await expect.element(page.getByRole('textbox')).toHaveFocus()
  // The first request is still pending when 4.12 is entered, so the second one carries both
  // entries. The trailing 4.1 stays in the field.
  await userEvent.keyboard('4.11{Enter}4.12{Enter}4.1')
  refusal.reject(new Error('Not now'))
  // Completes the 4.1 to 4.13, which works only if the refusal has left the typed text alone.
  await userEvent.keyboard('3{Enter}')
  expect(onChange.mock.calls).toEqual([[['4.11']], [['4.11', '4.12']], [['4.13']]])
  await expect.element(page.getByRole('textbox')).toHaveValue('')
  expect(page.getByRole('alert').elements()).toEqual([])
})

it('takes the next entry while the previous one is being saved', async () => {
  const saving = Promise.withResolvers<void>()
  const onChange = await open(
    makeProperty('multi_text'),
    undefined,
    vi.fn(() => saving.promise),
  )
  await expect.element(page.getByRole('textbox')).toHaveFocus()
  await userEvent.keyboard('Linux{Enter}macOS{Enter}Win')
  // The second call contains Linux although its request hasn't finished: pending entries count as
  // part of the list.
  expect(onChange.mock.calls).toEqual([[['Linux']], [['Linux', 'macOS']]])
  saving.resolve()
  // The `value` prop is still undefined, so the pending entries disappear once saving ends. Win,
  // typed meanwhile, must survive this.
  await expect.element(page.getByRole('button', { name: 'Remove macOS' })).not.toBeInTheDocument()
  await expect.element(page.getByRole('textbox')).toHaveValue('Win')

  const refusal = Promise.withResolvers<never>()
  onChange.mockReturnValue(refusal.promise)
  // Sends Win and types BSD before the refusal arrives. The field then keeps BSD instead of
  // getting Win back, and the next Enter sends both.
  await userEvent.keyboard('{Enter}BSD')
  refusal.reject(new Error('Too many'))
  await expect.element(page.getByRole('alert')).toHaveTextContent('Too many')
  await expect.element(page.getByRole('textbox')).toHaveValue('BSD')
  onChange.mockResolvedValue()
  await userEvent.keyboard('{Enter}')
  expect(onChange.mock.lastCall).toEqual([['Win', 'BSD']])
})

it.each([
  ['an archived property', makeProperty('text', { archived: true }), 'This property is archived'],
  ['a property from a newer server', makeProperty('hologram'), 'Update the app'],
])('only takes a value away from %s', async (_what, property, hint) => {
  const onChange = await open(property, 'old')
  await expect.element(page.getByText(hint)).toBeVisible()
  // None is the single choice, even though the property's config has two options.
  expect(page.getByRole('option').elements()).toHaveLength(1)
  await option('None').click()
  expect(onChange.mock.calls).toEqual([[undefined]])
})

const unreachable = new TypeError('Failed to fetch')
// The error has to be noted before the rows use it. The second row then expects the text about the
// unreachable server instead of the error's own message.
noteWithoutAnswer(unreachable)

it.each([
  ['the server’s error message', new Error('Not an address'), 'Not an address'],
  ['the client’s error message while offline', unreachable, 'Could not reach the server'],
])('shows a refused address again with %s, when its editor is opened again', async (_what, failure, reason) => {
  const onChange = vi.fn(() => Promise.reject(failure))
  await open(makeProperty('url'), 'https://team.example', onChange)
  const field = page.getByLabelText('Platform')
  await field.clear()
  await userEvent.type(field, 'team{Enter}')
  // The editor closes without waiting for the outcome, so the refusal can show only after it is
  // opened again through its button.
  await expect.element(field).not.toBeInTheDocument()
  await page.getByRole('button').first().click()
  await expect.element(field).toHaveValue('team')
  await expect.element(page.getByRole('dialog').getByText(reason)).toBeVisible()
})
