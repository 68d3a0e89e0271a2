/** What comes from elsewhere into a text. */
export interface Brought {
  text?: string
  file?: { name: string; type: string; base64: string }
}

/** Somebody at an editor with the focus, in a page of a test or in the real window. */
export interface Writer {
  type: (text: string) => Promise<unknown>
  /** One key, or keys held together, as a keyboard sends them: 'Control+Shift+Z'. */
  press: (keys: string) => Promise<unknown>
  /** Types as an input method does: the word changes under the caret until it is chosen. */
  compose: (...steps: string[]) => Promise<unknown>
  paste: (brought: Brought) => Promise<unknown>
  /** Lets a file go over the end of the text. */
  drop: (brought: Brought) => Promise<unknown>
  /** Waits for the menu at the caret to offer this, and takes the first offer. */
  choose: (offer: string) => Promise<unknown>
  /** The text in Markdown. */
  read: () => string | Promise<string>
  /** Asks again until the value is the expected one. */
  expect: (read: () => Promise<string>, expected: string) => Promise<unknown>
}

const picture = {
  name: 'map.png',
  type: 'image/png',
  base64: 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
}
const log = { name: 'log.txt', type: 'text/plain', base64: 'bG9n' }

/** Whatever the server calls them. */
const withoutIds = (markdown: string) => markdown.replaceAll(/\/api\/attachments\/[^/]+\//g, '/api/attachments/…/')

/** Writes a text with all that it can hold, undoes all of it, and brings it back. Answers the whole text. */
export async function writeEverything(writer: Writer, { name, mention }: { name: string; mention: string }) {
  const { type, press, compose, paste, drop, choose, read } = writer
  const parts: string[] = []
  const becomes = (markdown: string) => writer.expect(async () => withoutIds(await read()), markdown)
  const next = async (part: string) => {
    parts.push(part)
    await becomes(parts.join('\n\n'))
  }

  await type(`Ask @${name.slice(0, 3).toLowerCase()}`)
  await choose(name)
  await type('or ')
  await compose('ni', 'ni hao', '你好')
  await next(`Ask [@${name}](${mention}) or 你好`)

  await paste({ file: picture })
  await next('![map.png](/api/attachments/…/download)')
  await drop({ file: log })
  await next('!file[log.txt](/api/attachments/…/download)')

  await paste({ text: '| a | b |\n| --- | --- |\n| c |  |' })
  await press('Control+End')
  await next('| a | b |\n| --- | --- |\n| c |  |')

  await type('```ts')
  await press('Enter')
  await type('const a = 1')
  for (let line = 0; line < 3; line += 1) await press('Enter')
  await next('```ts\nconst a = 1\n```')

  await type('[ ] one')
  await press('Enter')
  await type('two')
  await press('Enter')
  await press('Enter')
  await next('- [ ] one\n- [ ] two')

  await paste({ text: '$$\nx^2\n$$' })
  await next('$$\nx^2\n$$')

  const whole = await read()
  const pressUntil = async (keys: string, expected: string) => {
    for (let count = 0; count < 100 && (await read()) !== expected; count += 1) await press(keys)
    await writer.expect(async () => read(), expected)
  }
  await pressUntil('Control+z', '')
  await pressUntil('Control+Shift+Z', whole)
  return whole
}

/** Runs in the page that shows the editor, and so uses nothing from outside of itself. */
export function bring(text: Element, { as, brought }: { as: 'paste' | 'drop'; brought: Brought }): void {
  const data = new DataTransfer()
  if (brought.text) data.setData('text/plain', brought.text)
  if (brought.file) {
    const { name, type, base64 } = brought.file
    const bytes = Uint8Array.from(atob(base64), (character) => character.charCodeAt(0))
    data.items.add(new File([bytes], name, { type }))
  }
  const options = { bubbles: true, cancelable: true }
  const { bottom, left } = text.lastElementChild!.getBoundingClientRect()
  text.dispatchEvent(
    as === 'paste'
      ? new ClipboardEvent('paste', { clipboardData: data, ...options })
      : new DragEvent('drop', { dataTransfer: data, clientX: left + 5, clientY: bottom - 5, ...options }),
  )
}
