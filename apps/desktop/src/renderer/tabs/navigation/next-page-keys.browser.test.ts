/*
 * Checks that keys pressed between a navigation and the rendering of its page wait for that page.
 * The tab store holds the wanted address and the rendered route store the visible one, and the
 * tests set them apart by hand. A listener on the document records each key with the page that is
 * visible when it arrives.
 */
import { beforeEach, expect, it, onTestFinished } from 'vitest'
import { userEvent } from 'vitest/browser'
import { useRenderedRouteStore } from '../../shell/rendered-route-store.ts'
import { useTabStore } from '../store/tab-store.ts'
import { holdKeysForNextPage } from './next-page-keys.ts'

const tabs = () => useTabStore.getState()
const shown = () => useRenderedRouteStore.getState().pathname
const render = (pathname: string) => useRenderedRouteStore.setState({ pathname })

/** The keys that pages got, each with the page. */
let taken: string[]
beforeEach(() => {
  tabs().reset()
  tabs().switchWorkspace('w', '/w/issues/QRV-1')
  render('/w/issues/QRV-1')
  onTestFinished(holdKeysForNextPage())
  taken = []
  const take = ({ key }: KeyboardEvent) => {
    taken.push(`${key} ${shown()}`)
    // Enter navigates like a shortcut would, so keys held after it have to wait for yet another
    // page.
    if (key === 'Enter') tabs().navigateActiveSession('/w/projects/1')
  }
  document.addEventListener('keydown', take)
  onTestFinished(() => document.removeEventListener('keydown', take))
})

it('keys that are pressed while the next page loads act on that page, not on the one that is being left', async () => {
  tabs().navigateActiveSession('/w/inbox')
  await userEvent.keyboard('j{Enter}s')
  expect(taken).toEqual([])
  render('/w/inbox')
  await expect.poll(() => taken).toEqual(['j /w/inbox', 'Enter /w/inbox'])
  // Enter has opened another page, and "s" was meant for it.
  render('/w/projects/1')
  await expect.poll(() => taken.slice(2)).toEqual(['s /w/projects/1'])
  await userEvent.keyboard('k')
  await expect.poll(() => taken.at(-1)).toBe('k /w/projects/1')
})

it('letters arrive in the text field that the next page focuses, and a focused button keeps its Enter', async () => {
  const field = document.createElement('input')
  const button = document.createElement('button')
  document.body.append(field, button)
  onTestFinished(() => [field, button].forEach((element) => element.remove()))
  button.focus()
  tabs().navigateActiveSession('/w/chat')
  await userEvent.keyboard('Hello')
  field.focus()
  render('/w/chat')
  // These letters are typed after the page has rendered, but must still come after the five that
  // were held.
  await userEvent.keyboard(' there')
  await expect.poll(() => field.value).toBe('Hello there')
  button.focus()
  tabs().navigateActiveSession('/w/inbox')
  await userEvent.keyboard('{Enter}')
  expect(taken.at(-1)).toBe('Enter /w/chat')
})

it('keys go to the shown page if the next one was taken back', async () => {
  tabs().navigateActiveSession('/w/inbox')
  await userEvent.keyboard('e')
  // The wanted address equals the rendered one again. The held "e" is dropped, and "s" goes
  // straight through.
  tabs().goBack()
  await userEvent.keyboard('s')
  expect(taken).toEqual(['s /w/issues/QRV-1'])
})
