import { afterEach, beforeEach, expect, it, vi, type MockInstance } from 'vitest'
import { canCopyImage, copyImage, copyText, copyTextAndHtml, loadAsPng } from './clipboard.ts'

/** The data that the tested code has copied, either with the clipboard API or the legacy command. */
let copied: Record<string, string>[]
let execCommand: MockInstance<Document['execCommand']>
/** Replaces the legacy copy command, which the browser only allows in response to a real click. */
const copyCommand = () => {
  const field = document.activeElement as HTMLTextAreaElement
  copied.push({ command: field.value.slice(field.selectionStart, field.selectionEnd) })
  return true
}

const offers = (clipboard: object | undefined) =>
  vi.spyOn(navigator, 'clipboard', 'get').mockReturnValue(clipboard as Clipboard)
const refuse = () => Promise.reject(new DOMException('Not allowed', 'NotAllowedError'))
const takes = {
  writeText: async (text: string) => void copied.push({ 'text/plain': text }),
  async write([item]: ClipboardItem[]) {
    const parts = item!.types.map(async (type) => {
      const blob = await item!.getType(type)
      return [type, type.startsWith('text/') ? await blob.text() : blob.type]
    })
    copied.push(Object.fromEntries(await Promise.all(parts)))
  },
}

beforeEach(() => {
  copied = []
  execCommand = vi.spyOn(document, 'execCommand').mockImplementation(copyCommand)
  document.body.innerHTML = '<button>Copy</button><input value="in a field"><p>Some words to read</p>'
})
afterEach(() => vi.restoreAllMocks())

it('takes the best way that the page offers', async () => {
  offers(takes)
  expect([await copyText('a'), await copyTextAndHtml('[a](b)', '<a>')]).toEqual([true, true])
  offers({ writeText: takes.writeText })
  expect(await copyTextAndHtml('[a](b)', '<a>')).toBe(true)
  offers({ writeText: refuse, write: refuse })
  expect(await copyTextAndHtml('refused', '<a>')).toBe(true)
  offers(undefined)
  expect(await copyText('missing')).toBe(true)
  expect(copied).toEqual([
    { 'text/plain': 'a' },
    { 'text/plain': '[a](b)', 'text/html': '<a>' },
    { 'text/plain': '[a](b)' },
    { command: 'refused' },
    { command: 'missing' },
  ])
  execCommand.mockReturnValue(false)
  expect(await copyText('never')).toBe(false)
  expect(document.querySelector('textarea')).toBeNull()
})

it('the legacy command leaves focus and selection as they were', async () => {
  offers(undefined)
  const [button, input] = [document.querySelector('button')!, document.querySelector('input')!]
  const words = document.querySelector('p')!.firstChild!
  const selection = document.getSelection()!

  button.focus()
  selection.setBaseAndExtent(words, 10, words, 5)
  await copyText('a')
  expect(document.activeElement).toBe(button)
  expect([selection.toString(), selection.anchorOffset, selection.focusOffset]).toEqual(['words', 10, 5])

  selection.removeAllRanges()
  await copyText('a')
  expect(selection.rangeCount).toBe(0)

  input.focus()
  input.setSelectionRange(3, 4)
  await copyText('a')
  expect([document.activeElement, input.selectionStart, input.selectionEnd]).toEqual([input, 3, 4])
  expect(copied).toHaveLength(3)
})

const drawn = (type: string) => {
  const canvas = Object.assign(document.createElement('canvas'), { width: 3, height: 2 })
  canvas.getContext('2d')!.fillRect(0, 0, 3, 2)
  return new Promise<Blob>((resolve) => canvas.toBlob((blob) => resolve(blob!), type))
}

it('an image is copied as PNG, or not at all', async () => {
  const [png, jpeg] = [await drawn('image/png'), await drawn('image/jpeg')]
  expect(await loadAsPng(async () => png)).toBe(png)
  const converted = await createImageBitmap(await loadAsPng(async () => jpeg))
  expect([converted.width, converted.height]).toEqual([3, 2])

  offers(takes)
  expect(await copyImage(URL.createObjectURL(jpeg))).toBe(true)
  expect(copied).toEqual([{ 'image/png': 'image/png' }])
  vi.spyOn(window, 'fetch').mockResolvedValue(new Response('', { status: 404 }))
  expect(await copyImage('/gone.png')).toBe(false)
  expect(await copyImage(async () => new Blob(['no image'], { type: 'image/gif' }))).toBe(false)

  const load = vi.fn(async () => png)
  offers({ writeText: takes.writeText })
  expect([canCopyImage(), await copyImage(load), load.mock.calls]).toEqual([false, false, []])
})
