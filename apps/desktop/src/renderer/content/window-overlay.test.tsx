import '@quorvel/ui/styles.css'
import { type AuthState, registerAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import { stillNavigation } from '@quorvel/views/testing/still-navigation.ts'
import { testCache } from '@quorvel/views/testing/test-cache.ts'
import { WindowProviders } from '@quorvel/views/testing/window-providers.tsx'
import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { createStore } from 'zustand'
import { tabNavigation } from '../tabs/navigation/navigation-adapter.ts'
import { getActiveTab, useTabStore } from '../tabs/store/tab-store.ts'
import { useWindowOverlayStore } from './window-overlay-store.ts'
import { WindowOverlay } from './window-overlay.tsx'

it('asks before a link discards a half-filled workspace form', async () => {
  const user = { id: 'me', email: 'mira@team.example', name: 'Mira' }
  registerAuthStore(createStore<Pick<AuthState, 'user'>>()(() => ({ user })) as never)
  useFakeApi({ listWorkspaces: async () => [] })
  useTabStore.getState().reset()
  useTabStore.getState().switchWorkspace('w')
  useWindowOverlayStore.getState().open({ type: 'new-workspace' })
  await render(
    <WindowProviders client={testCache()} navigation={stillNavigation()} slug="">
      <WindowOverlay />
    </WindowProviders>,
  )
  const name = page.getByRole('textbox', { name: 'Name', exact: true })
  await expect.element(name).toHaveFocus()
  await userEvent.keyboard('Rowing')

  const question = page.getByRole('alertdialog')
  tabNavigation.push('/w/inbox')
  await question.getByRole('button').first().click()
  await expect.element(question).not.toBeInTheDocument()
  await expect.element(name).toHaveFocus()
  await userEvent.keyboard(' club')
  await expect.element(name).toHaveValue('Rowing club')

  tabNavigation.push('/w/inbox')
  await question.getByRole('button').last().click()
  await expect.element(name).not.toBeInTheDocument()
  expect(getActiveTab(useTabStore.getState())?.url).toBe('/w/inbox')
})
