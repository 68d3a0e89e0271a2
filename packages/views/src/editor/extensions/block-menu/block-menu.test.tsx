/*
 * Drives the block menu with real key presses in a browser and checks its rows and the Markdown
 * that results. `write` mounts an editor with the given options, and the keyboard then types into
 * it. The later tests cover uploads, where the file dialog is replaced by a mock that cancels or
 * picks files, and where uploads finish at moments the test chooses.
 */
import { toUploadResult, type UploadResult } from '@quorvel/core/attachments/use-file-upload.ts'
import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { highlightedText, menu, rowTexts, write } from '../popup/caret-menu.test-support.tsx'

const blocks = { enableSlashCommands: true, slashCommandMode: 'blocks' } as const

it('offers blocks where "/" is typed, and finds them by their names and by others', async () => {
  await write(blocks)
  await userEvent.keyboard('/')
  // Of the 14 items, image and file are absent because no upload handler was given.
  expect(rowTexts()).toHaveLength(12)
  expect(highlightedText()).toBe('Text')
  // Going up from the first row wraps around to the last. Row texts join the label and the
  // shortcut without a space.
  await userEvent.keyboard('{ArrowUp}')
  expect(highlightedText()).toBe('Divider---')
  await userEvent.keyboard('hr')
  expect(rowTexts()).toEqual(['Divider---'])
  await userEvent.keyboard('{Backspace}{Backspace}')
  expect(highlightedText()).toBe('Text')
  await userEvent.keyboard('Check')
  expect(rowTexts()).toEqual(['Checklist[ ]'])
})

it.each([
  ['table', '| | | |\n| --- | --- | --- |\n| | | |\n| | | |'],
  ['mermaid', '```mermaid\n\n```'],
  ['hr', '---'],
  ['h2', '## x'],
  ['todo', '- [ ] x'],
  ['quote', '> x'],
  ['ol', '1. x'],
])('puts a block in the place of "/%s"', async (query, written) => {
  const { handle } = await write(blocks)
  await userEvent.keyboard(`/${query}{Enter}`)
  // The "x" shows that the caret ended up inside the new block.
  if (written.endsWith('x')) await userEvent.keyboard('x')
  // Runs of spaces are reduced to one, so that the padding of table cells doesn't matter.
  expect(handle.getMarkdown().replaceAll(/ +/g, ' ').trim()).toBe(written)
})

it.each([
  ['table', 'below a list', '-', /^- one\n\n\| /],
  ['divider', 'below a list', '-', /^- one\n\n---$/],
  ['divider', 'into a quote', '>', /^> one\n>\n> ---/],
])('puts a %s %s in the place of its new line', async (query, _place, marker, written) => {
  const { handle } = await write(blocks)
  // Enter starts a second item or a second line of the quote, and the command is typed there. The
  // list must not keep an empty item, while the divider stays inside the quote.
  await userEvent.keyboard(`${marker} one{Enter}/${query}{Enter}`)
  expect(handle.getMarkdown().trim()).toMatch(written)
})

it('takes what was typed last when Enter comes before the list is drawn, and gives Enter to the text when nothing fits', async () => {
  const { handle } = await write(blocks)
  // No row fits "nothing", so Enter splits the paragraph and the "a" starts the next one.
  await userEvent.keyboard('/nothing{Enter}a')
  expect(handle.getMarkdown()).toBe('/nothing\n\na')
})

it('offers nothing in a table, whose cells hold no blocks', async () => {
  await write(blocks)
  await userEvent.keyboard('/table{Enter}')
  // Once the menu has closed, the caret is in a cell of the new table.
  await expect.poll(menu).toBeNull()
  await userEvent.keyboard('/')
  expect(menu()).toBeNull()
})

it('offers pictures and files to those who can upload, and lets them choose several', async () => {
  const { handle } = await write({ ...blocks, onUploadFile: () => Promise.resolve(null) })
  await userEvent.keyboard('/')
  expect(rowTexts().slice(-2)).toEqual(['Image', 'File'])
  const asked: unknown[] = []
  // A real dialog would block the test. This one notes how the input was set up and reports that
  // the user cancelled.
  const dialog = vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(function open(
    this: HTMLInputElement,
  ) {
    asked.push([this.type, this.accept, this.multiple])
    this.dispatchEvent(new Event('cancel'))
  })
  await page.getByRole('option', { name: 'Image' }).click()
  dialog.mockRestore()
  expect(asked).toEqual([['file', 'image/*', true]])
  // The "/" is removed even though no file was chosen.
  expect([handle.getMarkdown(), document.activeElement?.textContent]).toEqual(['', ''])
})

it.each(['', 'Here it is.'])('writes on below a file that was attached after "%s"', async (before) => {
  const upload = toUploadResult({ id: 'log', filename: 'crash.log', url: '/uploads/crash.log' })
  const { handle, text } = await write({ onUploadFile: async () => upload, placeholder: 'Message' })
  if (before) await userEvent.keyboard(before)
  handle.uploadFile(new File(['TypeError'], 'crash.log'))
  await expect.element(text.getByText('crash.log')).toBeVisible()
  await userEvent.keyboard('Why?')
  // Without earlier text, the joined string starts with a blank line, which `trim` removes.
  expect(handle.getMarkdown().trim()).toBe(
    [before, '!file[crash.log](/api/attachments/log/download)', 'Why?'].join('\n\n').trim(),
  )
})

it('keeps several chosen files together while somebody types on', async () => {
  // Holds one function per started upload, which lets the test finish them one by one.
  const uploads: (() => void)[] = []
  const { handle } = await write({
    ...blocks,
    onUploadFile: ({ name }) =>
      new Promise<UploadResult>((resolve) => {
        uploads.push(() => resolve(toUploadResult({ id: name, filename: name, url: `/uploads/${name}` })))
      }),
  })
  const dialog = vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(function choose(
    this: HTMLInputElement,
  ) {
    // A `FileList` can't be constructed directly, so it is taken from a `DataTransfer`.
    const chosen = new DataTransfer()
    for (const name of ['one.txt', 'two.txt']) chosen.items.add(new File([name], name))
    this.files = chosen.files
    this.dispatchEvent(new Event('change'))
  })
  await userEvent.keyboard('/file{Enter}')
  await vi.waitFor(() => expect(uploads).toHaveLength(1))
  dialog.mockRestore()
  await userEvent.keyboard('Typed')
  uploads[0]!()
  // The second upload starts after the first has finished, so typing falls between the two. Both
  // files must still stand together above the typed text.
  await vi.waitFor(() => expect(uploads).toHaveLength(2))
  await userEvent.keyboard(' on')
  uploads[1]!()
  await vi.waitFor(() =>
    expect(handle.getMarkdown()).toBe(
      '!file[one.txt](/api/attachments/one.txt/download)\n\n!file[two.txt](/api/attachments/two.txt/download)\n\nTyped on',
    ),
  )
})
