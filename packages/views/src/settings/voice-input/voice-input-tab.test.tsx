/*
 * Renders the dictation tab in a browser against a desktop API that is held in memory. Its update,
 * remove and clear calls replace `entries` and then call `announce`, so the tab goes through the
 * same notice and reread as with real changes. The first test walks through words, recordings and
 * retention in a single render. The second checks the link anchors with dictation on and off. Both
 * share `entries`, so the second starts with the list that the first has cleared.
 */
import '@quorvel/ui/styles.css'
import type { VoiceHistoryEntry } from '@quorvel/core/desktop/bridge.ts'
import { useVoiceSettingsStore } from '@quorvel/core/voice/voice-settings.ts'
import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { stillNavigation } from '../../testing/still-navigation.ts'
import { testCache } from '../../testing/test-cache.ts'
import { WindowProviders } from '../../testing/window-providers.tsx'
import { setVoiceRuntime } from '../../voice/dictation.ts'
import { SETTINGS_ANCHOR_ATTR } from '../blocks/settings-anchor.ts'
import { searchableSettings } from '../navigation/settings-search-table.ts'
import VoiceInputTab from './voice-input-tab.tsx'

const DAY = 86_400_000
/**
 * Newest first, because `useHistory` takes over the order as it is. The interrupted entry without
 * text comes first, so it is the one that the test writes down again.
 */
let entries: VoiceHistoryEntry[] = [
  { id: 'new', createdAt: Date.now(), durationMs: 2000, status: 'interrupted', text: '' },
  { id: 'old', createdAt: Date.now() - 3 * DAY, durationMs: 61_000, status: 'done', text: 'Call the depot' },
]
/**
 * Does nothing until the tab subscribes through `onChanged`. It holds one listener, and a later
 * subscription replaces it.
 */
let announce = () => {}
const changeEntries = (next: VoiceHistoryEntry[]) => {
  // The array has to be replaced before the announcement, because the listener calls `list` at
  // once and would otherwise get the old entries.
  entries = next
  announce()
}
const setRetention = vi.fn()
/**
 * With `languageHint` false, the tab hides its language row.
 */
const model = { id: 'small', name: 'Small', author: 'Somebody', licenseUrl: '', languages: ['en'], languageHint: false }

Object.assign(window, {
  desktopAPI: {
    voice: {
      listModels: async () => ({
        engineAvailable: true,
        models: [{ ...model, sizeBytes: 100, receivedBytes: 0, status: 'ready' }],
      }),
      onModelsChanged: () => {},
      transcribe: () => {},
      history: {
        list: async () => entries,
        onChanged: (hear: () => void) => {
          announce = hear
          return () => {}
        },
        audio: async () => ({ audio: new Uint8Array([1]), mimeType: 'audio/webm' }),
        update: async (id: string, change: Partial<VoiceHistoryEntry>) =>
          changeEntries(entries.map((entry) => (entry.id === id ? { ...entry, ...change } : entry))),
        remove: async (id: string) => changeEntries(entries.filter((entry) => entry.id !== id)),
        clear: async () => changeEntries([]),
        setRetention,
      },
    },
  },
})

it('keeps words, and lists recordings to be written down again, kept for a while or deleted', async () => {
  // `as const` keeps the type of `ok` at the literal `true` instead of widening it to boolean.
  const transcribe = vi.fn(async () => ({ ok: true as const, text: 'Second try' }))
  setVoiceRuntime({ transcribe, prepare: () => {}, record: () => ({}) as never })
  await render(
    <WindowProviders client={testCache()} navigation={stillNavigation()} slug="home">
      <VoiceInputTab />
    </WindowProviders>,
  )
  // This model detects the language itself, so the language setting is hidden.
  await expect.element(page.getByText('In use')).toBeVisible()
  await expect.element(page.getByRole('combobox', { name: 'Language' })).not.toBeInTheDocument()

  const field = page.getByRole('textbox', { name: 'Your words' })
  await field.click()
  // Three words are entered but two are kept: "devops" differs from "DevOps" only in case, and the
  // first spelling stays.
  await userEvent.keyboard('DevOps{Enter}devops{Enter}Larkfield{Enter}')
  expect(useVoiceSettingsStore.getState().vocabulary).toEqual(['DevOps', 'Larkfield'])
  // Enter has emptied the field, so a single Backspace removes the last word, "Larkfield".
  await userEvent.keyboard('{Backspace}')
  expect(useVoiceSettingsStore.getState().vocabulary).toEqual(['DevOps'])
  // Holding the key empties the field, but doesn't go on to delete the saved words.
  await userEvent.keyboard('Lark{Backspace>8/}')
  // Of the eight key presses, four delete the letters of "Lark". The other four reach an empty
  // field as key repeats.
  await expect.element(field).toHaveValue('')
  expect(useVoiceSettingsStore.getState().vocabulary).toEqual(['DevOps'])

  await expect.element(page.getByRole('heading', { name: 'Today' })).toBeVisible()
  await expect.element(page.getByText('Interrupted before it was written down')).toBeVisible()
  await page.getByRole('button', { name: 'Write down again' }).first().click()
  await expect.element(page.getByText('Second try')).toBeVisible()

  await page.getByRole('combobox', { name: 'Keep recordings' }).click()
  await page.getByRole('option', { name: '7 days' }).click()
  // The option's label is text, but the API must receive the number of days.
  expect(setRetention).toHaveBeenCalledWith(7)
  await page.getByRole('button', { name: 'Delete all' }).click()
  // The button in the section and the one in the dialog have the same name, so the search is
  // limited to the dialog.
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete all' }).click()
  await expect.element(page.getByText(/Nothing dictated yet/)).toBeVisible()
})

it('has a place for links to every dictation setting, also while some are hidden', async () => {
  await render(
    <WindowProviders client={testCache()} navigation={stillNavigation()} slug="home">
      <VoiceInputTab />
    </WindowProviders>,
  )
  // Entries of other tabs and entries without an anchor become empty arrays, which `flatMap`
  // drops.
  const anchors = searchableSettings(true, true).flatMap(({ tab, anchor }) => (tab === 'voice-input' && anchor) || [])
  // Returns the anchors that are missing or occur more than once. The `~=` selector matches one
  // word in a space-separated attribute, so it also finds an anchor that a section carries on
  // behalf of a hidden row.
  const withoutOnePlace = () =>
    anchors.filter((anchor) => document.querySelectorAll(`[${SETTINGS_ANCHOR_ATTR}~=${anchor}]`).length !== 1)
  await expect.element(page.getByText('In use')).toBeVisible()
  await expect.poll(withoutOnePlace).toEqual([])
  await page.getByRole('switch', { name: 'Dictation' }).click()
  // Waits until the model rows are gone, because the check below runs once and must see the tab
  // with dictation off.
  await expect.element(page.getByText('In use')).not.toBeInTheDocument()
  expect(withoutOnePlace()).toEqual([])
})
