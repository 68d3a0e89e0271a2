/*
 * Exercises the viewer for a page's files in a real browser, from the button that opens it to the
 * keys that move through it. Each test renders a page with `files`, opens the viewer through
 * `Opener`, and then judges by what the reader sees: the heading, the position and the error
 * messages. The images are data URLs, so whether one loads doesn't depend on a server.
 */
import { ApiClient, setApiInstance } from '@quorvel/core/api/client.ts'
import { Dialog, DialogContent, DialogTrigger } from '@quorvel/ui/components/dialog.tsx'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import type { ReactNode } from 'react'
import { expect, it, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { page, userEvent } from 'vitest/browser'
import type { AttachmentSequenceItem } from '../../editor/attachments/attachment-sequence.ts'
import { stillNavigation } from '../../testing/still-navigation.ts'
import { testCache } from '../../testing/test-cache.ts'
import { WindowProviders } from '../../testing/window-providers.tsx'
import { usePreviewSequence } from './preview-sequence-context.ts'
import { PreviewSequenceProvider } from './preview-sequence-provider.tsx'

setApiInstance(new ApiClient(''))

/**
 * The markup has to be encoded, because characters such as `<`, `#` or quotes have special
 * meanings in a URL.
 */
const picture = (colour: string) =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" width="40" height="40"><rect width="40" height="40" fill="${colour}"/></svg>`)}`
/**
 * Without a `url`, the name is also the fill colour and has to be a valid CSS colour.
 * `imageByConstruction` is needed because a name like `red` has no extension that would reveal the
 * type.
 */
const image = (name: string, url = picture(name)): AttachmentSequenceItem => ({
  key: name,
  url,
  filename: name,
  imageByConstruction: true,
})
/**
 * The browser can't decode this as an image, so loading it raises the error that the tests rely
 * on.
 */
const broken = 'data:image/png;base64,AAAA'

/**
 * A component of its own, because the hook only finds the viewer when it is called below the
 * provider.
 */
function Opener({ at, stayOnError = false }: { at: string; stayOnError?: boolean }) {
  const { openAt } = usePreviewSequence()
  return (
    <button type="button" onClick={() => openAt(at, { stayOnError })}>
      Open {at}
    </button>
  )
}

const files = (items: AttachmentSequenceItem[], opener: Parameters<typeof Opener>[0], titleAccessory?: ReactNode) => (
  <WindowProviders client={testCache()} navigation={stillNavigation()} slug="acme">
    <Toaster />
    <PreviewSequenceProvider items={items} describeItem={() => ({ titleAccessory })}>
      <Opener {...opener} />
    </PreviewSequenceProvider>
  </WindowProviders>
)
const open = () => page.getByRole('button', { name: /^Open/ }).click()
const title = (name: string) => page.getByRole('heading', { name, exact: true })

it('passes over a broken image in the direction that the reader went, and comes back where nothing follows', async () => {
  await render(files([image('red'), image('gone', broken), image('blue'), image('lost', broken)], { at: 'red' }))
  await open()
  await expect.element(title('red')).toBeVisible()
  // There is nothing before index 0, so the key changes nothing. The total of 4 includes the
  // broken images.
  await userEvent.keyboard('{ArrowLeft}')
  await expect.element(page.getByText('1 of 4')).toBeVisible()
  // Goes to `gone` at index 1, whose error moves the viewer on to `blue` at index 2.
  await userEvent.keyboard('{ArrowRight}')
  await expect.element(title('blue')).toBeVisible()
  await expect.element(page.getByText('Could not show this image').first()).toBeVisible()
  // Goes to `lost` at index 3. Nothing follows it, so the search turns round and ends at `blue`.
  // `lost` is now known to be broken, which leaves `blue` without a next file.
  await userEvent.keyboard('{ArrowRight}')
  await expect.element(page.getByRole('button', { name: 'Next file' })).toBeDisabled()
  await expect.element(title('blue')).toBeVisible()
  // Skips index 1 without trying it again, because `gone` is already marked.
  await userEvent.keyboard('{ArrowLeft}')
  await expect.element(title('red')).toBeVisible()
})

// `stayOnError` pins the file, so its error shows a message in place of the image instead of
// moving on to `red`.
it('stays on the broken image that a link led to, and closes by Escape', async () => {
  await render(files([image('red'), image('gone', broken)], { at: 'gone', stayOnError: true }))
  await open()
  await expect.element(page.getByText('Could not show this file')).toBeVisible()
  await expect.element(title('gone')).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await vi.waitFor(() => expect(title('gone').elements()).toEqual([]))
})

it('keeps the files that it was opened with, whatever the page adds meanwhile', async () => {
  const shown = await render(files([image('red'), image('blue')], { at: 'blue' }))
  await open()
  await expect.element(page.getByText('2 of 2')).toBeVisible()
  // If the viewer followed the page's list, `blue` would now be 3 of 3.
  await shown.rerender(files([image('green'), image('red'), image('blue')], { at: 'blue' }))
  await expect.element(page.getByText('2 of 2')).toBeVisible()
})

it('says once that the image it was opened at is broken', async () => {
  await render(files([image('gone', broken), image('red')], { at: 'gone' }))
  await open()
  await expect.element(title('red')).toBeVisible()
  await expect.element(page.getByText('Could not show this image')).toBeVisible()
  // The displayed image and the hidden one that decodes it can both fail. The line above waits for
  // the first message, so this counts messages that are already there.
  expect(page.getByText('Could not show this image').elements()).toHaveLength(1)
})

it('leaves the keys to a dialog that is open over it', async () => {
  const dialog = (
    <Dialog>
      <DialogTrigger>Enlarge</DialogTrigger>
      <DialogContent aria-label="Diagram">
        <button type="button">Within</button>
      </DialogContent>
    </Dialog>
  )
  await render(files([image('red'), image('blue')], { at: 'red' }, dialog))
  await open()
  const enlarge = page.getByRole('button', { name: 'Enlarge' })
  await expect.element(enlarge).toBeVisible()
  ;(enlarge.element() as HTMLElement).click()
  // Waits until the focus is inside the dialog, so that the key press below starts from there.
  await expect.element(page.getByRole('button', { name: 'Within' })).toHaveFocus()
  await userEvent.keyboard('{ArrowRight}')
  await expect.element(page.getByRole('dialog', { name: 'Diagram' })).toBeVisible()
  // The viewer would show 2 of 2 if it had also reacted to the key.
  expect(page.getByText('1 of 2').elements()).toHaveLength(1)
})
