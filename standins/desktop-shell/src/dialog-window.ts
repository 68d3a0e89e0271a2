import { serve } from './server.ts'
import { desktop } from './desktop.ts'

export interface Question {
  title: string
  message: string
  detail: string
  buttons: string[]
  /** The index of the default button. */
  preferred: number
  /** If set, the user can edit this path, and the first button returns it. */
  path?: string
}

const asked = new Map<string, { question: Question; answer(value: string | number | undefined): void }>()
let last = 0

const escaped = (text: string) => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`)

const pageAddress = serve('dialog', (_body, query) => {
  const id = query.get('id') ?? ''
  const entry = asked.get(id)
  if (!entry) return ''
  const { title, message, detail, buttons, preferred, path } = entry.question
  const answer = `${answerAddress}?id=${id}`
  return `<!doctype html><html><head><meta charset="utf-8"><title>${escaped(title || message)}</title><style>
    :root { color-scheme: light dark; font: 14px/1.45 system-ui, sans-serif }
    body { margin: 0; padding: 20px 22px; display: flex; flex-direction: column; gap: 10px; height: 100vh; box-sizing: border-box }
    h1 { font-size: 15px; margin: 0 } p { margin: 0; white-space: pre-wrap; overflow: auto; opacity: .75; flex: 1 }
    input { font: inherit; padding: 6px 8px } form { display: contents } div { display: flex; gap: 8px; justify-content: flex-end }
    button { font: inherit; padding: 5px 14px }</style></head><body><h1>${escaped(message || title)}</h1><form>
    ${path === undefined ? '' : `<input name="path" value="${escaped(path)}" autofocus>`}<p>${escaped(detail)}</p>
    <div>${buttons.map((text, at) => `<button value="${at}"${at === preferred && path === undefined ? ' autofocus' : ''}>${escaped(text)}</button>`).join('')}</div>
    </form><script>document.querySelector('form').onsubmit = (event) => {
      event.preventDefault()
      const button = event.submitter?.value ?? '0'
      const path = document.querySelector('input')?.value
      fetch('${answer}', { method: 'POST', body: JSON.stringify(path !== undefined && button === '0' ? path : Number(button)) })
    }</script></body></html>`
})
const answerAddress = serve('dialog-answer', (body, query) => {
  asked.get(query.get('id') ?? '')?.answer(JSON.parse(body) as string | number)
  return ''
})

/** Shows a small window in place of a native dialog. Returns undefined if it is closed. */
export async function askPerson(question: Question): Promise<string | number | undefined> {
  const browser = await desktop.browser
  if (!browser) return undefined
  const id = `d${++last}`
  const { session, targetId, nativeId } = await browser.open(id, {
    left: 420,
    top: 240,
    width: 520,
    height: 280,
    focused: true,
  })
  const answer = new Promise<string | number | undefined>((resolve) => {
    asked.set(id, { question, answer: resolve })
    browser.root.on('Target.targetDestroyed', (gone) => gone['targetId'] === targetId && resolve(undefined))
  })
  session.tell('Page.navigate', { url: `${pageAddress}?id=${id}` })
  await nativeId
  const value = await answer
  asked.delete(id)
  browser.root.tell('Target.closeTarget', { targetId })
  return value
}
