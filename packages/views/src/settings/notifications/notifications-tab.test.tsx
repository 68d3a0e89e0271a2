/*
 * Renders the notifications tab in a real browser page against a fake API. The tests hold back,
 * refuse or answer single requests by hand, which lets them look at the tab between a click and
 * the server's answer. Those that need an open question about archiving, or no stored settings at
 * all, change the query cache before they render.
 */
import '@quorvel/ui/styles.css'
import { notificationPreferenceKeys } from '@quorvel/core/inbox/keys.ts'
import { useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import { toast } from 'sonner'
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { openFen } from '../settings.test-support.tsx'
import NotificationsTab from './notifications-tab.tsx'

type Save = (preferences: Record<string, string>) => Promise<unknown>
/**
 * Without stored entries every setting has its default, so the expected calls contain just what
 * the clicks added.
 */
const record = { workspace_id: 'w1', preferences: {}, auto_archive_prompt: false }

it('hides the squad handoffs with muted comments, and takes the switch back when the server refuses', async () => {
  // Stays pending until the test rejects it, so the next checks see the tab before the server has
  // answered.
  const answer = Promise.withResolvers<unknown>()
  const update = vi.fn<Save>(() => answer.promise)
  useFakeApi({ updateNotificationPreferences: update, getNotificationPreferences: () => Promise.resolve(record) })
  await render(openFen().inWindow(<NotificationsTab />))
  const comments = page.getByRole('switch', { name: 'Comments', exact: true })
  const handoffs = page.getByRole('switch', { name: 'Squad handoffs' })
  await expect.element(handoffs).toBeVisible()
  await comments.click()
  await expect.element(handoffs).not.toBeInTheDocument()
  expect(update.mock.calls[0]?.[0]).toEqual({ comments: 'muted' })
  // The refusal must undo both effects of the click: the switch goes on again, and the row that
  // depended on it comes back.
  answer.reject(new Error('refused'))
  await expect.element(comments).toBeChecked()
  await expect.element(handoffs).toBeVisible()
})

it('reports each change that the server refuses, not only the latest', async () => {
  const first = Promise.withResolvers<unknown>()
  // The first change stays open while the second succeeds. The refusal therefore arrives when a
  // newer change already exists, which is the case where it could get lost.
  const update = vi.fn<Save>().mockReturnValueOnce(first.promise).mockResolvedValue(record)
  useFakeApi({ updateNotificationPreferences: update, getNotificationPreferences: () => Promise.resolve(record) })
  const failed = vi.spyOn(toast, 'error').mockReturnValue('')
  await render(openFen().inWindow(<NotificationsTab />))
  await page.getByRole('switch', { name: 'Mentions' }).click()
  await page.getByRole('switch', { name: 'Reactions' }).click()
  first.reject(new Error('refused'))
  await expect.poll(() => failed.mock.calls.length).toBe(1)
})

it('answers the open question with the first own choice, which opening the choices does not make', async () => {
  const resolve = vi.fn<Save>((preferences) => Promise.resolve({ ...record, preferences }))
  useFakeApi({ resolveAutoArchivePrompt: resolve, getNotificationPreferences: () => Promise.resolve(record) })
  const { cache, inWindow } = openFen()
  // The open question is put into the cache, so it is there from the first render.
  cache.setQueryData(notificationPreferenceKeys.all('w1'), { ...record, auto_archive_prompt: true })
  await render(inWindow(<NotificationsTab />))
  await page.getByRole('combobox', { name: 'Automatically' }).click()
  await page.getByRole('option', { name: 'Choose actions…' }).click()
  const commented = page.getByRole('checkbox', { name: 'Comment' })
  await expect.element(commented).not.toBeChecked()
  expect(resolve).not.toHaveBeenCalled()
  await commented.click()
  // Completing was on by default and stays on, Comment is added, and React is sent as an explicit
  // `off`. The answer thus states the untouched actions too.
  await expect
    .poll(() => resolve.mock.calls[0]?.[0])
    .toMatchObject({
      auto_archive_commented: 'on',
      auto_archive_completed: 'on',
      auto_archive_reacted: 'off',
    })
})

it('shows and sends a second choice at once while the server still answers the first', async () => {
  const answer = Promise.withResolvers<unknown>()
  const update = vi.fn<Save>((preferences) => Promise.resolve({ ...record, preferences }))
  useFakeApi({
    resolveAutoArchivePrompt: () => answer.promise,
    updateNotificationPreferences: update,
    // Never settles, so no fresh read can replace what the two clicks have put on the screen.
    getNotificationPreferences: () => new Promise(() => {}),
  })
  const { cache, inWindow } = openFen()
  cache.setQueryData(notificationPreferenceKeys.all('w1'), { ...record, auto_archive_prompt: true })
  await render(inWindow(<NotificationsTab />))
  await page.getByRole('combobox', { name: 'Automatically' }).click()
  await page.getByRole('option', { name: 'Choose actions…' }).click()
  const [commented, reacted] = ['Comment', 'React'].map((name) => page.getByRole('checkbox', { name }))
  await commented!.click()
  await reacted!.click()
  await expect.element(commented!).toBeChecked()
  await expect.element(reacted!).toBeChecked()
  // The second click goes out as an ordinary update although the question's answer is still
  // pending, and it carries only the entry that this click changed.
  expect(update.mock.calls[0]?.[0]).toEqual({ auto_archive_reacted: 'on' })
  // This answer knows nothing of the second choice. It must not clear the React checkbox when it
  // arrives.
  answer.resolve({ ...record, preferences: { auto_archive_commented: 'on' } })
  await expect.element(reacted!).toBeChecked()
})

it('shows no settings that it could not read', async () => {
  // Only the first read fails, so the retry button leads to a successful one.
  const read = vi.fn<() => Promise<unknown>>().mockRejectedValueOnce(new Error('down')).mockResolvedValue(record)
  useFakeApi({ getNotificationPreferences: read })
  const { cache, inWindow } = openFen()
  // With settings in the cache the tab would show them in spite of the failed read, so they are
  // removed.
  cache.removeQueries({ queryKey: notificationPreferenceKeys.all('w1') })
  await render(inWindow(<NotificationsTab />))
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect.element(page.getByRole('switch', { name: 'Mentions' })).toBeChecked()
})
