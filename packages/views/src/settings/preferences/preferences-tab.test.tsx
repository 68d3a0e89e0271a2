/*
 * Checks the text for a zone's UTC offset on its own, and then the time zone and chat agent rows
 * through the rendered preferences tab. The API is faked and the agents are put straight into the
 * query cache, so the tests see both what the user sees and what is sent.
 */
import '@quorvel/ui/styles.css'
import { workspaceKeys } from '@quorvel/core/workspace/keys.ts'
import { useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import { browserTimezone } from '@quorvel/core/schedules/time-zones.ts'
import type { User } from '@quorvel/core/types/user.ts'
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { mira, openFen } from '../settings.test-support.tsx'
import PreferencesTab from './preferences-tab.tsx'
import { utcOffset } from './timezone-row.tsx'

it('says how far a zone is from UTC', () => {
  // Covers a zero offset, one with minutes, one in whole hours, and an unknown zone, which gives
  // an empty text instead of an error.
  expect(['UTC', 'Asia/Kolkata', 'Asia/Tokyo', 'Nowhere/At_all'].map(utcOffset)).toEqual([
    'UTC+0',
    'UTC+5:30',
    'UTC+9',
    '',
  ])
})

it('chooses a time zone, and goes back to that of the device', async () => {
  const updateMe = vi.fn<(patch: Partial<User>) => Promise<User>>((patch) => Promise.resolve({ ...mira, ...patch }))
  useFakeApi({ updateMe })
  await render(openFen().inWindow(<PreferencesTab />))
  const zone = page.getByRole('button', { name: 'Time zone' })
  const device = `${browserTimezone()} (this machine)`
  await expect.element(zone).toHaveTextContent(device)

  await zone.click()
  const search = page.getByPlaceholder('Search time zones')
  // The search also matches offsets, and ignores spaces around the text.
  await search.fill(' UTC+9 ')
  await expect.element(page.getByRole('option', { name: device })).not.toBeInTheDocument()
  // Upper case finds the zone too.
  await search.fill('TOKYO')
  await page.getByRole('option', { name: 'Asia/Tokyo' }).click()
  await expect.element(zone).toHaveTextContent('Asia/TokyoUTC+9')

  await zone.click()
  await page.getByRole('option', { name: 'Asia/Tokyo' }).first().click() // in force already
  await zone.click()
  await page.getByRole('option', { name: device }).click()
  await expect.element(zone).toHaveTextContent(device)
  // Three choices were made but two requests are expected: choosing the zone that is already in
  // force sends nothing.
  expect(updateMe.mock.calls).toEqual([[{ timezone: 'Asia/Tokyo' }], [{ timezone: '' }]])
})

it('offers the agents that can be asked, while the floating chat is on', async () => {
  useFakeApi({})
  const { cache, inWindow } = openFen()
  const agent = { owner_id: 'u1', permission_mode: 'private', invocation_targets: [] }
  // Only Atlas may be offered. Old is archived, and Private belongs to another user and has no
  // invocation targets.
  cache.setQueryData(workspaceKeys.agents('w1'), [
    { ...agent, id: 'a1', name: 'Atlas' },
    { ...agent, id: 'a2', name: 'Old', archived_at: '2026-01-01' },
    { ...agent, id: 'a3', name: 'Private', owner_id: 'u2' },
  ])
  await render(inWindow(<PreferencesTab />))
  const choice = page.getByRole('combobox', { name: 'Agent for new chats' })
  await choice.click()
  await expect.element(page.getByRole('option', { name: 'Last used' })).toBeVisible()
  // The two options are "Last used" and Atlas.
  expect(page.getByRole('option').elements()).toHaveLength(2)
  await page.getByRole('option', { name: 'Atlas' }).click()
  await expect.element(choice).toHaveTextContent('Atlas')
  await page.getByRole('switch', { name: 'Floating chat' }).click()
  await expect.element(choice).toBeDisabled()
  // Switching the chat off locks the select but does not forget the chosen agent.
  await expect.element(choice).toHaveTextContent('Atlas')
  // The chat store lives outside the rendered tab, so the switch is put back on at the end.
  await page.getByRole('switch', { name: 'Floating chat' }).click()
})
