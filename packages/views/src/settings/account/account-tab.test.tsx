import { configStore, resetConfigStore } from '@quorvel/core/config/config-store.ts'
import { useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import type { User } from '@quorvel/core/types/user.ts'
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { mira, openFen } from '../settings.test-support.tsx'
import AccountTab from './account-tab.tsx'

const field = (name: string) => page.getByRole('textbox', { name, exact: true })

it('keeps the fields after a wrong current password, and empties them once the new one is set', async () => {
  const updatePassword = vi.fn<(passwords: object) => Promise<User>>().mockRejectedValueOnce(new Error('wrong'))
  useFakeApi({ updatePassword })
  await render(openFen().inWindow(<AccountTab />))
  const save = page.getByRole('button', { name: 'Change password' })
  await field('Current password').fill('old')
  await field('New password').fill('long enough')
  await field('Repeat the new password').fill('long enoug')
  await expect.element(page.getByText('The two passwords differ.')).toBeVisible()
  await expect.element(save).toBeDisabled()
  await field('Repeat the new password').fill('long enough')
  await save.click()
  await expect
    .poll(() => updatePassword.mock.calls)
    .toEqual([[{ current_password: 'old', new_password: 'long enough' }]])
  await expect.element(save).toBeEnabled()
  await expect.element(field('Current password')).toHaveValue('old')

  updatePassword.mockResolvedValue(mira)
  await save.click()
  await expect.element(field('Current password')).toHaveValue('')
  await expect.element(field('New password')).toHaveValue('')
})

it('sets a first password without asking for a current one', async () => {
  const updatePassword = vi.fn<(passwords: object) => Promise<User>>().mockResolvedValue(mira)
  useFakeApi({ updatePassword })
  const { auth, inWindow } = openFen()
  auth.setState({ user: { ...mira, has_password: false } })
  await render(inWindow(<AccountTab />))
  await field('New password').fill('long enough')
  await field('Repeat the new password').fill('long enough')
  await page.getByRole('button', { name: 'Set password' }).click()
  await expect.element(field('Current password')).toBeVisible()
  expect(updatePassword.mock.calls).toEqual([[{ new_password: 'long enough' }]])
})

it('saves a name that was just typed when its page closes, and never an empty one', async () => {
  const updateMe = vi.fn<(patch: Partial<User>) => Promise<User>>((patch) => Promise.resolve({ ...mira, ...patch }))
  useFakeApi({ updateMe, listMembers: () => Promise.resolve([]) })
  const { auth, inWindow } = openFen()
  const { unmount } = await render(inWindow(<AccountTab />))
  await field('Name').fill('')
  await field('About you').click()
  await expect.element(field('Name')).toHaveValue('Mira')
  await field('Name').fill('Mira H.')
  await unmount()
  await expect.poll(() => auth.getState().user?.name).toBe('Mira H.')
  expect(updateMe.mock.calls).toEqual([[{ name: 'Mira H.' }]])
})

it('binds DingTalk in the browser, and unbinds it', async () => {
  const openExternal = vi.fn<(url: string) => Promise<void>>().mockResolvedValue()
  vi.stubGlobal('desktopAPI', { openExternal })
  const unbindDingTalk = vi.fn<() => Promise<User>>().mockResolvedValue(mira)
  useFakeApi({ unbindDingTalk })
  configStore.setState({ dingTalkClientId: 'id', dingTalkAuthorizeUrl: 'https://login.example/oauth' })
  const { auth, inWindow } = openFen()
  await render(inWindow(<AccountTab />))
  await page.getByRole('button', { name: 'Connect' }).click()
  expect(openExternal.mock.calls[0]?.[0]).toContain('https://login.example/oauth?client_id=id')
  auth.setState({ user: { ...mira, dingtalk_bound: true } })
  await page.getByRole('button', { name: 'Disconnect' }).click()
  await expect.element(page.getByRole('button', { name: 'Connect' })).toBeVisible()
  vi.unstubAllGlobals()
  resetConfigStore()
})
