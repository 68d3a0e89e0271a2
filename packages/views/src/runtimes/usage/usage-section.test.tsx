/*
 * Runs the usage section in a real browser against a stubbed server, from a failed load through a
 * retry to prices entered in the dialog. The steps build on each other: the later ones check that
 * the prices saved first survive invalid input.
 */
import '@quorvel/ui/styles.css'
import { useCustomPricingStore } from '@quorvel/core/runtimes/custom-pricing-store.ts'
import { todayIso } from '@quorvel/core/usage/usage-dates.ts'
import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { show } from '../../issues/pickers/pickers.test-support.tsx'
import { UsageSection } from './usage-section.tsx'

/**
 * With 2 million input and 1 million output tokens, the expected cost is easy to work out by hand.
 */
const rowOf = (model: string) => ({
  date: todayIso('UTC'),
  provider: 'claude',
  model,
  input_tokens: 2_000_000,
  output_tokens: 1_000_000,
})
/**
 * Both models have fields with the same labels, so the search starts from the fieldset, which is a
 * group named by its legend.
 */
const price = (model: string, name: string) =>
  page.getByRole('group', { name: model }).getByRole('spinbutton', { name, exact: true })
const button = (name: string) => page.getByRole('button', { name, exact: true })

it('shows that usage could not be read, and prices models by what the person enters', async () => {
  const getRuntimeUsage = vi
    .fn()
    .mockRejectedValueOnce(new Error('offline'))
    .mockRejectedValueOnce(new Error('offline'))
    .mockResolvedValue([rowOf('house-model'), rowOf('lab-model')])
  await show(<UsageSection runtime={{ id: 'claude' }} />, {
    server: { getRuntimeUsage, getRuntimeUsageByAgent: () => Promise.resolve([]) },
  })
  await expect.element(page.getByText('Could not load the usage.')).toBeVisible()
  await button('Try again').click()

  // Only one of the two models gets prices, so the notice must still count the other.
  await button('Enter prices').click()
  await price('house-model', 'Input').fill('3')
  await price('house-model', 'Output').fill('4')
  await button('Save').click()
  await expect.element(page.getByText('1 model has no price')).toBeVisible()
  // 2 million input tokens at 3 plus 1 million output tokens at 4 make 10.
  await expect.element(page.getByLabelText('$10.00').first()).toBeVisible()

  // An unfinished number isn't an empty field, which would remove the saved price.
  await button('Enter prices').click()
  // All four fields are emptied so that the lone "-" is all that tells this row from a blank one.
  for (const name of ['Input', 'Output', 'Cache read', 'Cache write']) await price('house-model', name).clear()
  await price('house-model', 'Output').click()
  await userEvent.keyboard('-')
  await button('Save').click()

  // A negative price is invalid, and must not replace the saved one.
  await button('Enter prices').click()
  await price('house-model', 'Input').fill('-1')
  await price('lab-model', 'Input').fill('1')
  await button('Save').click()
  await expect.element(page.getByText('Some prices are your own')).toBeVisible()
  // The price of 0 for the second model's output comes from a field left empty.
  expect(useCustomPricingStore.getState().pricings).toMatchObject({
    'claude/house-model': { input: 3, output: 4 },
    'claude/lab-model': { input: 1, output: 0 },
  })
})
