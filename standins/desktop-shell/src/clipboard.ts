import { desktop } from './desktop.ts'
import { focusedWindow } from './focus.ts'
import { pages } from './pages.ts'
import { origin } from './protocol.ts'
import type { WebContents } from './web-contents.ts'

/** Only pages can access the browser's clipboard, so the main process uses one of them. */
const anyPage = (): WebContents | undefined => focusedWindow()?.webContents ?? [...pages.values()].at(-1)

/** The copied text while no window is open. */
let copied = ''

export const clipboard = {
  async writeText(text: string): Promise<void> {
    copied = text
    await anyPage()?.executeJavaScript(`navigator.clipboard.writeText(${JSON.stringify(text)})`, true)
  },
  async readText(): Promise<string> {
    const page = anyPage()
    if (!page) return copied
    const { root } = await desktop.browser
    const allow = (setting: string) =>
      root.send('Browser.setPermission', { origin, permission: { name: 'clipboard-read' }, setting })
    await allow('granted')
    try {
      return (await page.executeJavaScript('navigator.clipboard.readText()', true)) as string
    } finally {
      await allow('denied')
    }
  },
  clear(): void {
    void clipboard.writeText('')
  },
}
