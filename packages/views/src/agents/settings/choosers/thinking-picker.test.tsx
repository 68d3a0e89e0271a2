/*
 * Checks in a browser page which levels the thinking picker offers, what it passes to `onChange`,
 * and when the agent's row appears at all. The first three tests give the picker its levels
 * directly. The others go through `rowFor`, where the levels come from a stubbed model list, so
 * they also cover the choice made from provider and stored value.
 */
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { show } from '../../../issues/pickers/pickers.test-support.tsx'
import { ThinkingPicker } from './thinking-picker.tsx'
import { ThinkingPropRow } from './thinking-prop-row.tsx'

const levels = [
  { value: 'low', label: 'Quick' },
  { value: 'high', label: 'Thorough', description: 'Takes its time' },
]
const optionOf = (name: string) => page.getByRole('option', { name })
/**
 * The pattern matches only the start, because the button's name ends with the current level, as in
 * "Thinking level: max".
 */
const open = () => page.getByRole('button', { name: /^Thinking level/ }).click()

it('offers the levels of the model, and sends only a change', async () => {
  // The promise rejects on purpose: Vitest reports unhandled rejections as errors, so the picker
  // must also cope with a refused save.
  const onChange = vi.fn(() => Promise.reject(new Error('refused')))
  await show(<ThinkingPicker value="high" levels={levels} onChange={onChange} />)
  await open()
  await expect.element(optionOf('Thorough')).toHaveAttribute('aria-selected', 'true')
  await optionOf('Thorough').click()
  await expect.element(page.getByRole('listbox')).not.toBeInTheDocument()
  for (const name of ['Quick', 'Use the default']) {
    await open()
    await optionOf(name).click()
  }
  // The click on "Thorough" left no call, because it was already selected. The prop stays "high"
  // throughout, so "low" and the empty value both count as changes.
  expect(onChange.mock.calls).toEqual([['low'], ['']])
})

it('shows a level that the model no longer lists, and clears it', async () => {
  const onChange = vi.fn()
  await show(<ThinkingPicker value="max" levels={[]} variant="field" onChange={onChange} />)
  await page.getByRole('button', { name: 'Thinking level: max' }).click()
  await optionOf('Use the default').click()
  expect(onChange.mock.calls).toEqual([['']])
})

it('has nothing to clear where a level must be set, and nothing to open for a reader', async () => {
  const { rerender } = await show(<ThinkingPicker value="low" levels={levels} allowClear={false} onChange={vi.fn()} />)
  await open()
  await expect.element(optionOf('Quick')).toBeVisible()
  // `query()` looks once without waiting. The visible "Quick" option before it proves that the
  // list is open, so a null here means that the row is absent.
  expect(optionOf('Use the default').query()).toBeNull()
  await rerender(<ThinkingPicker value="low" levels={levels} canEdit={false} onChange={vi.fn()} />)
  expect(page.getByRole('button').query()).toBeNull()
})

/**
 * The model list is the same for each provider and `model` is empty, so differences between the
 * cases come from `provider` and `value` alone.
 */
const rowFor = (provider: string, value: string) => {
  const models = [{ id: 'm', thinking: { supported_levels: levels } }]
  const list = { id: 'r', status: 'completed', models, unavailable_models: [], supported: true, cached: false }
  return show(
    <ThinkingPropRow
      runtimeId="r"
      canDiscoverModels
      provider={provider}
      model=""
      value={value}
      canEdit
      onChange={vi.fn()}
    />,
    { server: { initiateListModels: () => Promise.resolve(list) } },
  )
}

it.each([
  { when: 'its model has levels', provider: 'claude', value: '', shown: 'Default', rows: ['Quick', 'Thorough'] },
  { when: 'a level must be set', provider: 'zcode', value: 'low', shown: 'Quick', rows: ['Quick', 'Thorough'] },
  { when: 'only a stored level is left', provider: 'codex', value: 'max', shown: 'max', rows: ['Use the default'] },
])('an agent has a row for its thinking level when $when', async ({ provider, value, shown, rows }) => {
  await rowFor(provider, value)
  await page.getByRole('button', { name: `Thinking level: ${shown}` }).click()
  await expect.element(page.getByRole('listbox')).toBeVisible()
  // `elements()` doesn't wait either, hence the check for the listbox first. The comparison fixes
  // the number and order of the rows, but allows extra text such as the description under
  // "Thorough".
  expect(
    page
      .getByRole('option')
      .elements()
      .map((row) => row.textContent),
  ).toEqual(rows.map((name) => expect.stringContaining(name)))
})

it('an agent has no such row when its model has no levels and none is stored', async () => {
  const { container } = await rowFor('codex', '')
  expect(container.textContent).toBe('')
})
