/** Content that is pasted or dropped. */
export interface Brought {
  text?: string
  file?: { name: string; type: string; base64: string }
}

/** A user of a focused editor, either in a browser test or in the real window. */
export interface Writer {
  type: (text: string) => Promise<unknown>
  /** Presses a key or a combination such as 'Control+Shift+Z'. */
  press: (keys: string) => Promise<unknown>
  /** Types with an input method: the text changes several times until it is confirmed. */
  compose: (...steps: string[]) => Promise<unknown>
  paste: (brought: Brought) => Promise<unknown>
  /** Drops a file at the end of the text. */
  drop: (brought: Brought) => Promise<unknown>
  /** Waits until the menu at the caret contains this item, and accepts the first one. */
  choose: (offer: string) => Promise<unknown>
  /** Returns the text as Markdown. */
  read: () => string | Promise<string>
  /** Repeats `read` until it returns the expected value. */
  expect: (read: () => Promise<string>, expected: string) => Promise<unknown>
}

const picture = {
  name: 'map.png',
  type: 'image/png',
  base64: 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
}
const log = { name: 'log.txt', type: 'text/plain', base64: 'bG9n' }

/** Removes the attachments' ids, which the server assigns. */
const withoutIds = (markdown: string) => markdown.replaceAll(/\/api\/attachments\/[^/]+\//g, '/api/attachments/…/')

/** Creates every kind of content in a text, undoes all of it and redoes it. Returns the complete text. */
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

/** Runs inside the page, so it must not use anything from outside the function. */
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
