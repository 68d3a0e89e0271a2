import { toUploadResult } from '@quorvel/core/hooks/use-file-upload.ts'
import { expect, it, vi } from 'vitest'
import { cdp, userEvent } from 'vitest/browser'
import { menu, write } from './extensions/popup/caret-menu.test-support.tsx'

/** Types as an input method does: the word changes under the caret until it is chosen. */
async function compose(...steps: string[]) {
  const browser = cdp() as unknown as { send: (method: string, parameters: object) => Promise<unknown> }
  for (const text of steps)
    // oxlint-disable-next-line no-await-in-loop
    await browser.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })
  await browser.send('Input.insertText', { text: steps.at(-1) })
}

const undo = '{Control>}z{/Control}'
const redo = '{Control>}{Shift>}z{/Shift}{/Control}'

it(
  'takes all that a comment can hold, by keyboard and input method, and undoes and redoes all of it',
  { timeout: 90_000 },
  async () => {
    const server = { searchIssues: async () => ({ issues: [] }), searchProjects: async () => ({ projects: [] }) }
    const host: Parameters<typeof write>[0] = {
      enableSlashCommands: true,
      slashCommandMode: 'blocks',
      onUploadFile: async (file) =>
        toUploadResult({ id: file.name, url: `/uploads/${file.name}`, filename: file.name, content_type: file.type }),
    }
    const { text, handle } = await write(host, { server })
    const becomes = (markdown: string) => vi.waitFor(() => expect(handle.getMarkdown()).toBe(markdown))
    const transfer = (content: { text?: string; file?: File }) => {
      const data = new DataTransfer()
      if (content.text) data.setData('text/plain', content.text)
      if (content.file) data.items.add(content.file)
      return data
    }
    const paste = (content: { text?: string; file?: File }) =>
      text
        .element()
        .dispatchEvent(
          new ClipboardEvent('paste', { clipboardData: transfer(content), bubbles: true, cancelable: true }),
        )
    const parts: string[] = []
    const next = async (part: string) => {
      parts.push(part)
      await becomes(parts.join('\n\n'))
    }

    await userEvent.keyboard('Ask @pri')
    await vi.waitFor(() => expect(menu()?.textContent).toContain('Priya Raman'))
    await userEvent.keyboard('{Enter}or ')
    await compose('ni', 'ni hao', '你好')
    await next('Ask [@Priya Raman](mention://member/priya) or 你好')

    const canvas = new OffscreenCanvas(8, 6)
    canvas.getContext('2d')
    paste({ file: new File([await canvas.convertToBlob()], 'map.png', { type: 'image/png' }) })
    await next('![map.png](/api/attachments/map.png/download)')

    const { bottom, left } = text.element().lastElementChild!.getBoundingClientRect()
    text.element().dispatchEvent(
      new DragEvent('drop', {
        dataTransfer: transfer({ file: new File(['log'], 'log.txt', { type: 'text/plain' }) }),
        clientX: left + 5,
        clientY: bottom - 5,
        bubbles: true,
        cancelable: true,
      }),
    )
    await next('!file[log.txt](/api/attachments/log.txt/download)')

    await userEvent.keyboard('/table')
    await vi.waitFor(() => expect(menu()).not.toBeNull())
    await userEvent.keyboard('{Enter}a{Tab}b{Tab}c')
    await next('| a | b | c |\n| --- | --- | --- |\n|  |  |  |\n|  |  |  |')
    await userEvent.keyboard('{Control>}{End}{/Control}')

    await userEvent.keyboard('```ts{Enter}const a = 1{Enter}{Enter}{Enter}')
    await next('```ts\nconst a = 1\n```')

    await userEvent.keyboard('[[ ] one{Enter}two{Enter}{Enter}')
    await next('- [ ] one\n- [ ] two')

    paste({ text: '$$\nx^2\n$$' })
    await next('$$\nx^2\n$$')

    const whole = handle.getMarkdown()
    for (let step = 0; step < 20 && handle.getMarkdown(); step += 1)
      // oxlint-disable-next-line no-await-in-loop
      await userEvent.keyboard(undo.repeat(5))
    expect(handle.getMarkdown()).toBe('')
    for (let step = 0; step < 20 && handle.getMarkdown() !== whole; step += 1)
      // oxlint-disable-next-line no-await-in-loop
      await userEvent.keyboard(redo.repeat(5))
    expect(handle.getMarkdown()).toBe(whole)
    expect(handle.hasActiveUploads()).toBe(false)
  },
)
