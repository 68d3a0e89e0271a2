import { toUploadResult } from '@quorvel/core/attachments/use-file-upload.ts'
import { expect, it, vi } from 'vitest'
import { cdp, userEvent } from 'vitest/browser'
import { menu, write } from './extensions/popup/caret-menu.test-support.tsx'
import { bring, writeEverything } from './testing/write-everything.ts'

/** Converts 'Control+z' to the syntax of the test driver. */
function keysOf(keys: string): string {
  const held = keys.split('+')
  const last = held.pop()!
  const open = held.map((key) => `{${key}>}`).join('')
  return `${open}${last.length > 1 ? `{${last}}` : last}${held.map((key) => `{/${key}}`).join('')}`
}

async function compose(...steps: string[]) {
  const browser = cdp() as unknown as { send: (method: string, parameters: object) => Promise<unknown> }
  for (const text of steps)
    await browser.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })
  await browser.send('Input.insertText', { text: steps.at(-1) })
}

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
    await writeEverything(
      {
        type: (words) => userEvent.keyboard(words.replaceAll(/[{[]/g, '$&$&')),
        press: (keys) => userEvent.keyboard(keysOf(keys)),
        compose,
        paste: async (brought) => bring(text.element(), { as: 'paste', brought }),
        drop: async (brought) => bring(text.element(), { as: 'drop', brought }),
        async choose(offer) {
          await vi.waitFor(() => expect(menu()?.textContent).toContain(offer))
          await userEvent.keyboard('{Enter}')
        },
        read: () => handle.getMarkdown(),
        expect: (read, expected) => vi.waitFor(async () => expect(await read()).toBe(expected)),
      },
      { name: 'Priya Raman', mention: 'mention://member/priya' },
    )
    expect(handle.hasActiveUploads()).toBe(false)

    await userEvent.keyboard('{Control>}a{/Control}{Backspace}/table')
    await vi.waitFor(() => expect(menu()).not.toBeNull())
    await userEvent.keyboard('{Enter}a{Tab}b{Tab}c')
    await vi.waitFor(() =>
      expect(handle.getMarkdown()).toBe('| a | b | c |\n| --- | --- | --- |\n|  |  |  |\n|  |  |  |'),
    )
  },
)
