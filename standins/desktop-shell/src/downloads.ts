/*
 * Turns downloads into items that the application can steer, whether a page starts them in the
 * browser or the main process requests them. Both ways call begin, which announces the item with
 * "will-download", so that listeners can choose a path or cancel. The content first lands in a
 * temporary folder, and then finish moves it to its destination or fail gives it up. Every outcome
 * passes through the item's private end method, which records it and emits "done".
 */
import { existsSync, mkdirSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, extname, join } from 'node:path'
import type { Browser } from './browser.ts'
import type { Fields } from './devtools.ts'
import { Emitter, cancellable } from './events.ts'
import { records } from './records.ts'
import { defaultSession } from './session.ts'
import { home } from './settings.ts'
import type { WebContents } from './web-contents.ts'

type State = 'progressing' | 'completed' | 'cancelled' | 'interrupted'

/** Saves downloads without a dialog, at the path that the application proposes for it. */
class DownloadItem extends Emitter {
  readonly #url: string
  readonly #name: string
  /**
   * Empty until the application sets a path or finish has chosen one. finish relies on this to
   * tell the two cases apart.
   */
  #path = ''
  #proposed: string | undefined
  #state: State = 'progressing'
  #size = 0

  constructor(url: string, name: string) {
    super()
    this.#url = url
    this.#name = name
  }
  getURL = (): string => this.#url
  getFilename = (): string => this.#name
  getState = (): State => this.#state
  getTotalBytes = (): number => this.#size
  getReceivedBytes = (): number => this.#size
  getSavePath = (): string => this.#path
  setSavePath(path: string): void {
    this.#path = path
  }
  setSaveDialogOptions({ defaultPath }: { defaultPath?: string }): void {
    this.#proposed = defaultPath
  }
  cancel(): void {
    this.#end('cancelled')
  }

  /** Moves the finished file to its destination. If the proposed name is taken, a number is added to it. */
  finish(file: string, size: number): void {
    // The application may have cancelled while the content was still arriving. The item has then
    // already ended, so only the temporary file is left to remove.
    if (this.#state !== 'progressing') {
      rmSync(file, { force: true })
      return
    }
    const wanted = this.#path || this.#proposed || join(home(), 'Downloads', this.#name)
    const kind = extname(wanted)
    let path = wanted
    // If report.pdf exists, this tries "report (1).pdf", then "report (2).pdf". A path from
    // setSavePath skips the loop, so a file that is already there gets replaced.
    for (let copy = 1; !this.#path && existsSync(path); copy++)
      path = `${wanted.slice(0, wanted.length - kind.length)} (${copy})${kind}`
    mkdirSync(dirname(path), { recursive: true })
    renameSync(file, path)
    // Set before the item ends, because the record and the listeners of "done" read the path.
    this.#path = path
    this.#size = size
    this.#end('completed')
  }
  fail(): void {
    this.#end('interrupted')
  }
  #end(state: State): void {
    // The first final state wins, so "done" is emitted at most once, even if fail follows cancel.
    if (this.#state !== 'progressing') return
    this.#state = state
    records.downloads.push({ url: this.#url, path: state === 'completed' ? this.#path : '', state })
    this.emit('done', {}, state)
  }
}

function begin(url: string, name: string, page: WebContents | undefined): DownloadItem {
  const item = new DownloadItem(url, name)
  const event = cancellable()
  defaultSession.emit('will-download', event, item, page)
  // Checked as soon as emit returns, so a listener has to prevent the download synchronously. The
  // cancelled item is still returned, because its finish must delete the file if one arrives.
  if (event.defaultPrevented) item.cancel()
  return item
}

/** Handles downloads that a page starts, through a link or a generated file. */
export function followDownloads(
  { root }: Browser,
  folder: string,
  pageOf: (frameId: string) => WebContents | undefined,
): void {
  const items = new Map<string, DownloadItem>()
  root.on('Browser.downloadWillBegin', ({ guid, url, suggestedFilename, frameId }) => {
    items.set(guid, begin(url, suggestedFilename, pageOf(frameId)))
  })
  root.on('Browser.downloadProgress', ({ guid, state, receivedBytes }: Fields) => {
    if (state === 'inProgress') return
    if (state === 'completed') items.get(guid)?.finish(join(folder, guid), receivedBytes)
    else items.get(guid)?.fail()
    items.delete(guid)
  })
  // Sent after both listeners are registered, so that they miss no event. The browser names each
  // file after its guid, which is where the progress listener looks for it.
  root.tell('Browser.setDownloadBehavior', { behavior: 'allowAndName', downloadPath: folder, eventsEnabled: true })
}

/** Downloads a URL that the main process requests. The request includes the profile's cookies. */
export async function downloadAddress(
  { root }: Browser,
  folder: string,
  url: string,
  page: WebContents,
): Promise<void> {
  const { protocol, hostname, pathname } = new URL(url)
  const { cookies } = await root.send('Storage.getCookies')
  // A domain with a leading dot covers subdomains: ".example.com" matches example.com and
  // app.example.com, but not notexample.com, because the host is compared with a dot in front.
  // Without the dot, the host must be equal. Secure cookies go only to https addresses.
  const cookie = (cookies as Fields[])
    .filter(({ domain }) => (domain.startsWith('.') ? `.${hostname}`.endsWith(domain) : hostname === domain))
    .filter(({ path, secure }) => pathname.startsWith(path) && (!secure || protocol === 'https:'))
    .map(({ name, value }) => `${name}=${value}`)
    .join('; ')
  // Declared outside the try block so that the catch block knows whether "will-download" was
  // already emitted. It announces a new item only if the request failed before there was one.
  let item: DownloadItem | undefined
  try {
    const response = await fetch(url, { headers: cookie ? { cookie } : {} })
    item = begin(url, nameOf(response.headers.get('content-disposition') ?? '', pathname), page)
    if (!response.ok) throw new Error(response.statusText)
    const content = Buffer.from(await response.arrayBuffer())
    const file = join(folder, `${Date.now()}-${Math.random()}`)
    mkdirSync(folder, { recursive: true })
    writeFileSync(file, content)
    item.finish(file, content.length)
  } catch {
    ;(item ?? begin(url, nameOf('', pathname), page)).fail()
  }
}

/**
 * Prefers the encoded filename* over filename, and falls back to the address: without a header,
 * "/files/report%201.pdf" gives "report 1.pdf". Decoding comes before the split, so encoded
 * slashes separate folders too. A path that ends in a slash leaves an empty name, which becomes
 * "download".
 */
function nameOf(disposition: string, path: string): string {
  const [, encoded] = /filename\*=utf-8''([^;]+)/i.exec(disposition) ?? []
  const [, quoted, plain] = /filename=(?:"([^"]*)"|([^;]+))/i.exec(disposition) ?? []
  const name = encoded ? decodeURIComponent(encoded) : (quoted ?? plain?.trim() ?? decodeURIComponent(path))
  return name.split(/[/\\]/).at(-1) || 'download'
}
