/*
 * Keeps one listener for each moment of a request and serves them in two ways. Listeners for the
 * response side lead to `#holdAnswers`, which tells the browser what to pause, and each paused
 * response then goes through `#receive` to the listeners and is continued, changed or failed. A
 * listener for `onBeforeSendHeaders` leads to `#updateRequestRules`, whose rules work in the
 * browser without asking this process again. Headers of responses are translated for the listeners
 * and back for the browser.
 */
import { desktop } from './desktop.ts'
import type { Fields } from './devtools.ts'
import { pageOfFrame, pages } from './pages.ts'
import { toApplication, toBrowser, translateHeaders } from './protocol.ts'

/**
 * A listener of `onHeadersReceived` must call `respond`, because the response stays paused until
 * then.
 */
type Listener = (details: Fields, respond: (answer: Fields) => void) => void
type Moment = 'onBeforeSendHeaders' | 'onSendHeaders' | 'onHeadersReceived' | 'onErrorOccurred'
interface Entry {
  urls: string[]
  listener: Listener
}

const matches = (url: string, patterns: string[]) =>
  patterns.some((pattern) =>
    new RegExp(`^${pattern.replace(/[.+?^${}()|[\]\\]/g, '\\$&').replaceAll('*', '.*')}$`).test(url),
  )

/**
 * Lets the main process read and change the pages' requests. Only responses to `fetch` whose URL matches a filter are
 * intercepted, because that takes some milliseconds. Requests are changed by rules in the browser instead: the listener of
 * `onBeforeSendHeaders` is called once for each URL pattern of its filter, and its result becomes such a rule.
 */
export class WebRequest {
  readonly #entries = new Map<Moment, Entry>()
  #last = 0
  #isListening = false
  /** Resolves when the rules for requests are active. Pages must be loaded after that. */
  applied: Promise<unknown> = Promise.resolve()

  onSendHeaders = (...values: unknown[]): void => this.#set('onSendHeaders', values)
  onHeadersReceived = (...values: unknown[]): void => this.#set('onHeadersReceived', values)
  onErrorOccurred = (...values: unknown[]): void => this.#set('onErrorOccurred', values)
  onBeforeSendHeaders = (...values: unknown[]): void => {
    // The entry is stored at once, but the queued update reads it only when it runs. After two
    // quick calls, both updates can therefore use the later listener.
    this.#set('onBeforeSendHeaders', values)
    // Updates run one after another, because they use the same rule ids.
    this.applied = this.applied
      .then(() => this.#updateRequestRules())
      .catch((error: unknown) => console.error('[desktop-shell] The rules for requests were not updated:', error))
  }

  #set(moment: Moment, values: unknown[]): void {
    // The filter is optional, so the listener is the last argument. `null` in its place removes
    // the entry, and without a filter all URLs match.
    const listener = values.at(-1) as Listener | null
    const { urls } = values.length > 1 ? (values[0] as { urls: string[] }) : { urls: ['<all_urls>'] }
    if (listener) this.#entries.set(moment, { urls: urls.map((url) => (url === '<all_urls>' ? '*' : url)), listener })
    else this.#entries.delete(moment)
    void this.#holdAnswers()
  }

  #call(moment: Moment, details: Fields, respond: (answer: Fields) => void = () => {}): void {
    const entry = this.#entries.get(moment)
    if (entry && matches(details['url'], entry.urls)) entry.listener(details, respond)
    else respond({})
  }

  async #holdAnswers(): Promise<void> {
    const { root } = await desktop.browser
    // Filters of `onBeforeSendHeaders` are left out, because they work by rules and need no pause.
    const urls = [...this.#entries].flatMap(([moment, entry]) => (moment === 'onBeforeSendHeaders' ? [] : entry.urls))
    const patterns = [...new Set(urls)]
      .filter((url) => !url.startsWith('ws'))
      // In these patterns an unescaped "?" matches any character.
      .map((url) => ({ urlPattern: url.replaceAll('?', '\\?'), resourceType: 'XHR', requestStage: 'Response' }))
    // Nothing is intercepted until the first filter exists, so applications without filters avoid
    // the delay.
    if (!patterns.length && !this.#isListening) return
    const isFirst = !this.#isListening
    this.#isListening = true
    // Added only once, and before the interception is enabled, so that the first paused request
    // has a receiver.
    if (isFirst) root.on('Fetch.requestPaused', (paused) => this.#receive(paused))
    // The new patterns replace the previous ones. When the last filter is removed, a pattern that
    // matches no request takes their place.
    await root.send('Fetch.enable', { patterns: patterns.length ? patterns : [{ urlPattern: 'none:' }] })
    // Documents that were loaded before the first filter bypass it until this call.
    if (isFirst) for (const page of pages.values()) page.renewRequestRoute()
  }

  #receive({
    requestId,
    request,
    responseStatusCode: status,
    responseStatusText,
    responseHeaders,
    ...paused
  }: Fields): void {
    void desktop.browser.then(({ root }) => {
      // A request can belong to no known page. The listener then gets `null` as its frame and no
      // page.
      const page = pageOfFrame(paused['frameId'])
      const common = {
        id: ++this.#last,
        url: request.url as string,
        method: request.method as string,
        webContents: page,
        webContentsId: page?.id,
        frame: page?.mainFrame ?? null,
        initiatorOrigin: page?.mainFrame.origin || undefined,
        resourceType: String(paused['resourceType']).toLowerCase(),
        referrer: toApplication(request.headers['Referer'] ?? ''),
        timestamp: Date.now(),
      }
      // Called only when the response is there, so the listener can read the request's headers but
      // no longer change them.
      this.#call('onSendHeaders', { ...common, requestHeaders: translateHeaders(request.headers, toApplication) })
      // Without response headers the request has failed. It is continued so that the page gets the
      // failure itself.
      if (!responseHeaders) {
        const error = `net::ERR_${String(paused['responseErrorReason']).toUpperCase()}`
        this.#call('onErrorOccurred', { ...common, error, fromCache: false })
        root.tell('Fetch.continueRequest', { requestId })
        return
      }
      // A header can occur several times, so values are collected by name. Two `Set-Cookie`
      // headers become one entry with two values.
      const received: Record<string, string[]> = {}
      for (const { name, value } of responseHeaders) (received[name] ??= []).push(value)
      const details = {
        ...common,
        responseHeaders: translateHeaders(received, toApplication),
        statusCode: status,
        statusLine: `HTTP/1.1 ${status} ${responseStatusText ?? ''}`.trim(),
      }
      this.#call('onHeadersReceived', details, (answer) => {
        if (answer['cancel']) {
          root.tell('Fetch.failRequest', { requestId, errorReason: 'BlockedByClient' })
          return
        }
        // Without changes, the browser continues with its own copy of the response, and nothing is
        // translated back.
        if (!answer['responseHeaders'] && !answer['statusLine']) {
          root.tell('Fetch.continueResponse', { requestId })
          return
        }
        // If only the status line was changed, the received headers are sent again.
        const headers = Object.entries(
          translateHeaders<string | string[]>(answer['responseHeaders'] ?? received, toBrowser),
        )
        // The code is taken from the status line, so `HTTP/1.1 204 No Content` gives 204. If it
        // contains none, the original code stays. Lists of values become separate headers again.
        const changed = {
          requestId,
          responseCode: Number(/ (\d{3})/.exec(answer['statusLine'] ?? '')?.[1] ?? status),
          responseHeaders: headers.flatMap(([name, values]) => [values].flat().map((value) => ({ name, value }))),
        }
        // A preflight response can't be continued with changes, so it is answered completely. It has no body.
        const isPreflight = request.method === 'OPTIONS' && 'Access-Control-Request-Method' in request.headers
        root.tell(isPreflight ? 'Fetch.fulfillRequest' : 'Fetch.continueResponse', changed)
      })
    })
  }

  async #updateRequestRules(): Promise<void> {
    // Without a listener there are no patterns, so the update only removes the old rules.
    const { urls, listener } = this.#entries.get('onBeforeSendHeaders') ?? { urls: [] }
    const rules: Fields[] = []
    for (const pattern of urls) {
      const [resourceType, ruleResourceType] = pattern.startsWith('http')
        ? ['xhr', 'xmlhttprequest']
        : ['webSocket', 'websocket']
      // The only header that the listener is shown. Its answer is compared with this object to
      // find what it changed.
      const before: Record<string, string> = { Origin: 'http://app.localhost' }
      // A copy, because listeners may modify the headers.
      const requestHeaders = { ...before }
      const url = pattern.replaceAll('*', '')
      // The answer must come before the rules are written into the command below. A later one is
      // not included.
      listener?.({ url, method: 'GET', resourceType, frame: { parent: null }, requestHeaders }, (answer) => {
        const kept = (answer['requestHeaders'] ?? requestHeaders) as Record<string, string>
        // For example, a listener that deletes `Origin` and adds `X-Test: 1` yields one "remove"
        // for the first and one "set" for the second. Unchanged headers yield nothing.
        const removed = Object.keys(before).filter((name) => !(name in kept))
        const changes = [
          ...removed.map((header) => ({ header, operation: 'remove' })),
          ...Object.entries(kept)
            .filter(([name, value]) => before[name] !== value)
            .map(([header, value]) => ({ header, operation: 'set', value })),
        ]
        if (!changes.length) return
        const urlFilter = `|${pattern}|`.replace(/\*\|$/, '')
        // Frames with untrusted documents have another origin, so they keep their headers.
        const condition = {
          urlFilter,
          resourceTypes: [ruleResourceType],
          initiatorDomains: ['app.localhost', 'localhost', '127.0.0.1'],
        }
        rules.push({ id: rules.length + 1, action: { type: 'modifyHeaders', requestHeaders: changes }, condition })
      })
    }
    const browser = await desktop.browser
    // Old rules are removed in the same call that adds the new ones, so the ids can start at 1
    // again and requests don't meet a gap between the two sets.
    await browser.windows(`chrome.declarativeNetRequest.getSessionRules().then((old) =>
      chrome.declarativeNetRequest.updateSessionRules({ removeRuleIds: old.map(({ id }) => id), addRules: ${JSON.stringify(rules)} }))`)
  }
}
