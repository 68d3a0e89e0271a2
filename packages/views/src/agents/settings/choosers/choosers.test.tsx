import '@quorvel/ui/styles.css'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { beforeEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { crew, show } from '../../../issues/pickers/pickers.test-support.tsx'
import { ModelDropdown } from '../../create/model-dropdown.tsx'
import { RuntimePicker as CreateRuntimePicker } from '../../create/runtime-picker.tsx'
import { ModelPicker } from './model-picker.tsx'
import { RuntimePicker } from './runtime-picker.tsx'
import { ServiceTierSettingField } from './model-setting-fields.tsx'

beforeEach(() => page.viewport(900, 900))

const option = (name: string | RegExp) => page.getByRole('option', { name })
const optionTexts = () =>
  page
    .getByRole('option')
    .elements()
    .map((row) => row.textContent)

const models = [
  { id: 'swift-2', label: 'Swift 2', provider: 'north', service_tiers: [{ id: 'fast', name: 'Fast' }] },
  { id: 'deep-1', label: 'Deep 1', provider: 'south', supports_explicit_standard_service_tier: true },
]
const answer = (fields: object = {}) => ({
  id: 'job',
  status: 'completed',
  models,
  unavailable_models: [{ label: 'Old 1' }],
  supported: true,
  cached: false,
  ...fields,
})
const serving = (fields?: object) => {
  const initiateListModels = vi.fn(() => Promise.resolve(answer(fields)))
  return { server: { initiateListModels }, initiateListModels }
}

it('finds a model, takes any other text as an ID, and sends only a change', async () => {
  const onChange = vi.fn()
  await show(<ModelPicker runtimeId="r" runtimeOnline value="deep-1" onChange={onChange} />, serving())
  const open = () => page.getByRole('button', { name: 'Model: deep-1' }).click()
  await open()
  await expect.element(option(/Deep 1/)).toHaveAttribute('aria-selected', 'true')
  await expect.element(page.getByText('Old 1')).toBeVisible()
  await userEvent.keyboard(' SWIFT ')
  await expect.element(option('Use “SWIFT”')).toBeVisible()
  await userEvent.keyboard('{Enter}')
  await open()
  await userEvent.keyboard('Deep 1')
  expect(option(/^Use “/).query()).toBeNull()
  await userEvent.keyboard('{Enter}')
  await open()
  await userEvent.keyboard('  mine/7 ')
  await option('Use “mine/7”').click()
  await open()
  await option('Use the default').click()
  expect(onChange.mock.calls).toEqual([['swift-2'], ['mine/7'], ['']])
})

it('keeps the models of an earlier answer when the next one fails', async () => {
  const initiateListModels = vi.fn(() => Promise.resolve(answer()))
  await show(<ModelPicker runtimeId="r" runtimeOnline value="" onChange={vi.fn()} />, {
    server: { initiateListModels },
  })
  await page.getByRole('button', { name: 'Model: Default' }).click()
  await expect.element(option(/Deep 1/)).toBeVisible()
  initiateListModels.mockRejectedValueOnce(new Error('The program did not answer.'))
  await page.getByRole('button', { name: 'Refresh models' }).click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('The program did not answer.')
  await expect.element(option(/Deep 1/)).toBeVisible()
})

it('does not ask an offline runtime, which still takes a typed model', async () => {
  const { server, initiateListModels } = serving()
  const onChange = vi.fn()
  await show(<ModelDropdown runtimeId="r" runtimeOnline={false} value="" onChange={onChange} />, { server })
  await page.getByRole('button', { name: /type a model ID/ }).click()
  await expect.element(page.getByText('No models to choose from', { exact: false })).toBeVisible()
  await expect.element(page.getByRole('button', { name: 'Refresh models' })).toBeDisabled()
  await userEvent.keyboard('mine{Enter}')
  expect(onChange.mock.calls).toEqual([['mine']])
  expect(initiateListModels).not.toHaveBeenCalled()
})

it('clears the model of a new agent whose runtime chooses for itself, and leaves that of an existing one alone', async () => {
  const [onChange, onAutomaticChange] = [vi.fn(), vi.fn()]
  await show(
    <>
      <ModelDropdown runtimeId="r" runtimeOnline value="old" {...{ onChange, onAutomaticChange }} />
      <ModelPicker runtimeId="r" runtimeOnline value="old" onChange={onChange} />
    </>,
    serving({ supported: false }),
  )
  await expect.element(page.getByText('The runtime chooses the model')).toBeVisible()
  await expect.element(page.getByText('Chosen by the runtime')).toBeVisible()
  expect([onChange.mock.calls, onAutomaticChange.mock.calls]).toEqual([[], [['']]])
})

it.each([
  { model: 'swift-2', tiers: ['Standard', 'Fast'] },
  { model: '', tiers: ['Standard'] },
])('offers the service tiers of the model “$model”', async ({ model, tiers }) => {
  await show(
    <ServiceTierSettingField
      label="Speed"
      runtimeId="r"
      runtimeOnline
      provider="codex"
      model={model}
      value=""
      canEdit
      onChange={vi.fn()}
    />,
    serving(),
  )
  await page.getByRole('button', { name: 'Speed: Default' }).click()
  await expect.element(option(/Standard/)).toBeVisible()
  expect(optionTexts()).toEqual(tiers.map((tier) => expect.stringContaining(tier)))
})

const runtime = (id: string, machine: string, fields: Partial<AgentRuntime> = {}): AgentRuntime => ({
  id,
  name: `${id} (${machine})`,
  provider: id,
  daemon_id: machine,
  runtime_mode: 'local',
  status: 'online',
  owner_id: 'mira',
  ...fields,
})
const runtimes = [
  runtime('claude', 'desk'),
  runtime('codex', 'desk', { status: 'offline' }),
  runtime('gemini', 'attic', { owner_id: 'priya' }),
  runtime('kimi', 'attic', { owner_id: 'priya', visibility: 'public' }),
]
const people = { members: crew.members, currentUserId: 'mira' }

it('opens on the machine of the chosen runtime, whoever owns it, and locks what is private to others', async () => {
  const onChange = vi.fn()
  await show(<RuntimePicker value="kimi" runtimes={runtimes} {...people} onChange={onChange} />)
  const trigger = page.getByRole('button', { name: /^Runtime: kimi · attic/ })
  await trigger.click()
  await expect.element(option(/kimi/)).toHaveAttribute('aria-selected', 'true')
  await expect.element(option(/gemini/)).toBeDisabled()
  // After going back, the current machine has the focus, so that the list can be used by keyboard.
  await page.getByRole('button', { name: 'Back to the machines' }).click()
  await expect.element(option(/desk/)).toBeVisible()
  await expect.element(option(/attic/)).toHaveFocus()
  await option(/desk/).click()
  await option(/codex/).click()
  await trigger.click()
  await option(/kimi/).click()
  expect(onChange.mock.calls).toEqual([['codex']])
})

it('chooses a usable runtime by itself, and again when the filter changes', async () => {
  const onSelect = vi.fn()
  await show(
    <CreateRuntimePicker
      {...people}
      runtimes={runtimes.slice(2)}
      runtimesLoading={false}
      selectedRuntimeId=""
      onSelect={onSelect}
    />,
  )
  expect(onSelect).not.toHaveBeenCalled()
  await page.getByRole('button', { name: 'All', exact: true }).click()
  expect(onSelect.mock.lastCall).toEqual(['kimi'])
})

it('has nothing to open without any runtime', async () => {
  await show(
    <CreateRuntimePicker {...people} runtimes={[]} runtimesLoading={false} selectedRuntimeId="" onSelect={vi.fn()} />,
  )
  await expect.element(page.getByRole('button', { name: /No runtime/ })).toBeDisabled()
})
