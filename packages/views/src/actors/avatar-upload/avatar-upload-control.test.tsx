/*
 * Browser tests that drive the avatar control as a user would, plus direct checks of the cropping
 * function on real pixels. A test renders the control with `show`, puts a file into its input with
 * `choose`, and confirms the dialog. The fake API then records the file in `uploaded`, and the
 * mock `onUploaded` plays the caller that saves the address. Both are shared by the tests and
 * emptied between them. `show` has to run before `choose`, which looks for an input that is
 * already on the page.
 */
import '@quorvel/ui/styles.css'
import { I18nProvider } from '@quorvel/core/i18n/i18n-provider.tsx'
import { useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import { loadTexts } from '@quorvel/core/locales/load-texts.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { page, userEvent } from 'vitest/browser'
import { beforeEach, expect, it, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { getCroppedAvatarBlob } from './avatar-image.ts'
import { AvatarUploadControl, type AvatarUploadControlProps } from './avatar-upload-control.tsx'

/**
 * Holds the files that reached the fake API, in upload order. It is emptied in place before each
 * test, so index 0 is the first upload of the current test.
 */
const uploaded: File[] = []
beforeEach(() => {
  uploaded.length = 0
  useFakeApi({
    getBaseUrl: () => '',
    uploadFile(file: File) {
      uploaded.push(file)
      return Promise.resolve({ id: 'f', filename: file.name, url: '/files/f' })
    },
  })
})

/**
 * Returns true by default, which the control takes as a successful save. Only false or a rejection
 * counts as a failure.
 */
const onUploaded = vi.fn<(address: string) => boolean>(() => true)
async function show(props: Partial<AvatarUploadControlProps> = {}) {
  // Forgets earlier calls but keeps the default result, so counts such as the 1 expected below
  // start from zero.
  onUploaded.mockClear()
  const resources = await loadTexts('en')
  await render(
    <I18nProvider locale="en" resources={resources}>
      <AvatarUploadControl value={null} name="Mira Halvorsen" onUploaded={onUploaded} {...props} />
      <Toaster />
    </I18nProvider>,
  )
}

/** Creates an image whose left half is red and whose right half is blue. */
async function picture(width: number, height: number): Promise<Blob> {
  const canvas = new OffscreenCanvas(width, height)
  const context = canvas.getContext('2d')!
  context.fillStyle = '#ff0000'
  context.fillRect(0, 0, width / 2, height)
  context.fillStyle = '#0000ff'
  context.fillRect(width / 2, 0, width / 2, height)
  return canvas.convertToBlob()
}
/**
 * Reads one pixel as red, green, blue and alpha, each rounded to 0 or 1. Small deviations from
 * scaling or encoding therefore don't matter: 250 / 255 is about 0.98 and becomes 1.
 */
async function pixel(image: Blob, x: number, y: number): Promise<number[]> {
  const bitmap = await createImageBitmap(image)
  const context = new OffscreenCanvas(bitmap.width, bitmap.height).getContext('2d')!
  context.drawImage(bitmap, 0, 0)
  return [...context.getImageData(x, y, 1, 1).data].map((value) => Math.round(value / 255))
}
/**
 * Finds the input by selector, because it is hidden and has no role or label to query.
 */
const choose = async (file: File) => userEvent.upload(document.querySelector<HTMLInputElement>('[type=file]')!, file)

it('crops a picked picture to a square, uploads it and hands over its address', async () => {
  await show()
  // The picture isn't square, so the 512 × 512 result below proves a crop. The dots in the name
  // show that only the last extension is replaced.
  await choose(new File([await picture(300, 200)], 'me.at.work.png', { type: 'image/png' }))
  await page.getByRole('button', { name: 'Zoom in' }).click()
  await page.getByRole('button', { name: 'Apply' }).click()
  // The message appears after `onUploaded` has been accepted, so waiting for it makes the plain
  // assertion below reliable.
  await expect.element(page.getByText('Avatar changed')).toBeVisible()
  expect(onUploaded).toHaveBeenCalledWith('/files/f')
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  const [file] = uploaded
  expect(file).toMatchObject({ name: 'me.at.work.webp', type: 'image/webp' })
  expect(await createImageBitmap(file!)).toMatchObject({ width: 512, height: 512 })
})

it('keeps the dialog when the caller could not save, without a word of its own', async () => {
  await show()
  // Makes one save fail. The control then skips both closing the dialog and its success message.
  onUploaded.mockReturnValueOnce(false)
  await choose(new File([await picture(300, 300)], 'me.png', { type: 'image/png' }))
  await page.getByRole('button', { name: 'Apply' }).click()
  await expect.poll(() => onUploaded.mock.calls.length).toBe(1)
  // The button has to exist for this to pass, so it also shows that the dialog is still open.
  await expect.element(page.getByRole('button', { name: 'Apply' })).not.toHaveAttribute('aria-disabled', 'true')
  expect(document.querySelector('[data-sonner-toast]')).toBeNull()
})

it('refuses what is no picture', async () => {
  await show()
  await choose(new File(['%PDF'], 'me.pdf', { type: 'application/pdf' }))
  await expect.element(page.getByText('This file is not an image. Choose an image.')).toBeVisible()
  // The declared type passes the control's check this time, so the dialog opens. The content can't
  // be decoded, and the error appears there.
  await choose(new File(['no picture'], 'me.png', { type: 'image/png' }))
  await expect.element(page.getByText('Could not use this image. Choose another one.')).toBeVisible()
  await expect.element(page.getByRole('button', { name: 'Apply' })).toHaveAttribute('aria-disabled', 'true')
})

it('makes an avatar from letters, or takes an emoji', async () => {
  const onEmojiSelected = vi.fn<(value: string) => void>()
  await show({ textIconEnabled: true, onEmojiSelected })
  await page.getByRole('button', { name: 'Change avatar' }).click()
  await page.getByRole('button', { name: 'Use text…' }).click()
  const field = page.getByLabelText('Text', { exact: true })
  await expect.element(field).toHaveFocus()
  await expect.element(field).toHaveValue('MH')
  // The space is dropped, the rest becomes "É2X", and the first two characters remain.
  await userEvent.fill(field, ' é2x')
  await expect.element(field).toHaveValue('É2')
  await userEvent.keyboard('{Enter}')
  await expect.poll(() => uploaded[0]).toMatchObject({ name: 'workspace-icon.png', type: 'image/png' })
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()

  await page.getByRole('button', { name: 'Change avatar' }).click()
  await page.getByRole('button', { name: '🦊' }).click()
  expect(onEmojiSelected).toHaveBeenCalledWith('emoji:🦊')
})

it('cuts a turned picture where the window lay on it', async () => {
  const address = URL.createObjectURL(await picture(200, 100))
  // After a rotation by 90 degrees, the image is 100 × 200 pixels and the red half is at the top.
  const encoding = { output: 64, type: 'image/png', quality: 1 }
  // The two windows split the turned image at y = 100. The pixel at 32, 32 is the middle of the
  // 64-pixel output, far from any edge.
  const top = await getCroppedAvatarBlob(address, { x: 0, y: 0, width: 100, height: 100 }, 90, encoding)
  const end = await getCroppedAvatarBlob(address, { x: 0, y: 100, width: 100, height: 100 }, 90, encoding)
  expect([await pixel(top, 32, 32), await pixel(end, 32, 32)]).toEqual([
    [1, 0, 0, 1],
    [0, 0, 1, 1],
  ])
  // Parts of the selection can be outside of the image. They get the background colour.
  const beside = await getCroppedAvatarBlob(address, { x: -100, y: 0, width: 100, height: 100 }, 0, {
    ...encoding,
    background: '#ffffff',
  })
  // The window covers x from -100 to 0, entirely beside the image, so even its middle shows the
  // background.
  expect(await pixel(beside, 32, 32)).toEqual([1, 1, 1, 1])
  URL.revokeObjectURL(address)
})
