import { setApiInstance, type ApiClient } from '@quorvel/core/api/client.ts'
import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import type { ReactNode } from 'react'
import { expect, it, onTestFinished, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { page, userEvent } from 'vitest/browser'
import { stillNavigation } from '../../testing/still-navigation.ts'
import { testCache } from '../../testing/test-cache.ts'
import { WindowProviders } from '../../testing/window-providers.tsx'
import { Attachment } from './attachment.tsx'
import { AttachmentDownloadProvider } from './attachment-download.tsx'
import { ImageThumbnailsProvider } from './image-thumbnails.tsx'

const picture = (colour: string) =>
  new Blob(
    [
      `<svg xmlns="http://www.w3.org/2000/svg" width="80" height="80"><rect width="80" height="80" fill="${colour}"/></svg>`,
    ],
    {
      type: 'image/svg+xml',
    },
  )

const image: FileAttachment = {
  id: 'image',
  filename: 'map.svg',
  content_type: 'image/svg+xml',
  url: '/api/attachments/image/download',
  thumbnail_url: '/api/attachments/image/thumbnail',
  width: 80,
  height: 80,
}
const archive: FileAttachment = {
  id: 'zip',
  filename: 'all.zip',
  url: '/api/attachments/zip/download',
  size_bytes: 2048,
}

function serve(answers: Partial<ApiClient> = {}) {
  const client = {
    getBaseUrl: () => 'https://api.example',
    getAttachment: vi.fn((id: string) => Promise.resolve(id === 'zip' ? archive : image)),
    getAttachmentBlob: vi.fn(() => Promise.resolve(picture('red'))),
    getAttachmentThumbnailBlob: vi.fn(() => Promise.resolve(picture('blue'))),
    ...answers,
  }
  setApiInstance(client as unknown as ApiClient)
  return client
}

const around = (children: ReactNode) => (
  <WindowProviders client={testCache()} navigation={stillNavigation()} slug="acme">
    <Toaster />
    <AttachmentDownloadProvider attachments={[image, archive]}>{children}</AttachmentDownloadProvider>
  </WindowProviders>
)
const drawn = () => page.getByRole('img', { name: 'map.svg' })

it('shows the smaller copy of an image where that is wanted, and the image itself when there is none', async () => {
  const client = serve()
  const small = () =>
    around(
      <ImageThumbnailsProvider enabled>
        <Attachment attachment={{ kind: 'record', attachment: image }} />
      </ImageThumbnailsProvider>,
    )
  const shown = await render(small())
  await expect.element(drawn()).toHaveAttribute('src', expect.stringMatching(/^blob:/))
  expect(client.getAttachmentBlob).not.toHaveBeenCalled()
  await shown.unmount()

  const { getAttachmentBlob } = serve({ getAttachmentThumbnailBlob: () => Promise.reject(new Error('gone')) })
  await render(small())
  await vi.waitFor(() => expect(getAttachmentBlob).toHaveBeenCalled())
})

const toolbarSide = () => document.querySelector<HTMLElement>('.attachment-toolbar')!.dataset['placement']

it('has a toolbar that opens only once the pointer rests on the image', async () => {
  serve()
  await render(around(<Attachment attachment={{ kind: 'url', url: image.url, forceKind: 'image' }} />))
  await expect.element(drawn()).toBeVisible()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  await drawn().hover()
  expect(toolbarSide()).toBeUndefined()
  vi.runAllTimers()
  await expect.poll(toolbarSide).toMatch(/top|bottom/)
})

it('has a toolbar that the keyboard reaches, and that goes with the focus', async () => {
  serve()
  const shown = <Attachment attachment={{ kind: 'url', url: image.url, forceKind: 'image' }} />
  await render(
    <>
      {around(shown)}
      <p>Elsewhere</p>
    </>,
  )
  await expect.element(drawn()).toBeVisible()
  // The toolbar is also shown while the pointer is over the image. The pointer can still be there after the previous test, so it is moved
  // away.
  await userEvent.hover(page.getByText('Elsewhere'))
  await vi.waitFor(() => expect(toolbarSide()).toBeUndefined())
  await userEvent.keyboard('{Tab}')
  await expect.element(page.getByRole('button', { name: 'View image' })).toHaveFocus()
  await vi.waitFor(() => expect(toolbarSide()).toMatch(/top|bottom/))
  await userEvent.keyboard('{Tab}{Tab}{Tab}')
  await vi.waitFor(() => expect(toolbarSide()).toBeUndefined())
})

it('copies the address of an image without what a terminal would run', async () => {
  serve()
  const writeText = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue()
  const url = 'data:image/svg+xml;utf8,%3Csvg xmlns="http://www.w3.org/2000/svg" width="80" height="80"/%3E'
  await render(around(<Attachment attachment={{ kind: 'url', url, filename: 'map.svg', forceKind: 'image' }} />))
  await drawn().hover()
  await page.getByRole('button', { name: 'Copy link' }).click()
  expect(writeText).toHaveBeenCalledWith(expect.stringContaining('data:image/svg+xml%3Butf8,'))
  writeText.mockRestore()
})

it('downloads a file that can’t be shown, one at a time, and says when that failed', async () => {
  let refuse = (_reason: Error) => {}
  const getAttachment = vi.fn(() => new Promise<FileAttachment>((_, reject) => (refuse = reject)))
  serve({ getAttachment })
  await render(around(<Attachment attachment={{ kind: 'record', attachment: archive }} layout="card" />))
  await expect.element(page.getByText('ZIP · 2 KB')).toBeVisible()
  // The card also loads the file's record, because it needs a URL that can be shared.
  await vi.waitFor(() => expect(getAttachment).toHaveBeenCalledTimes(1))
  const card = page.getByRole('button', { name: 'all.zip' })
  await card.click()
  await expect.element(card).toBeDisabled()
  expect(getAttachment).toHaveBeenCalledTimes(2)
  refuse(new Error('gone'))
  await expect.element(page.getByText('Could not download the file')).toBeVisible()
  await expect.element(card).toBeEnabled()
})

it('acts on the keyboard as on the mouse, whose press leaves the focus where it is', async () => {
  serve()
  const onDelete = vi.fn()
  await render(around(<Attachment attachment={{ kind: 'url', url: archive.url }} editable onDelete={onDelete} />))
  const remove = page.getByRole('button', { name: 'Remove file' })
  await remove.click()
  expect([onDelete.mock.calls.length, document.activeElement === remove.element()]).toEqual([1, false])
  ;(remove.element() as HTMLElement).focus()
  await userEvent.keyboard('{Enter}')
  expect(onDelete).toHaveBeenCalledTimes(2)
})
