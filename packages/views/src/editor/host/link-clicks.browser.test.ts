import { expect, it, vi } from 'vitest'
import { followLink } from './link-clicks.ts'

const link = '<a href="/page">a</a>'
const file = '<a href="/file">a</a>'

it.each([
  { what: 'a link', html: link, opens: 'push' },
  { what: 'a link with the middle button', html: link, click: { button: 1 }, opens: 'background-tab' },
  { what: 'a link with the right button', html: link, click: { button: 2 } },
  { what: 'a mention', html: '<a href="mention://member/u1">a</a>' },
  { what: 'a link without an address', html: '<a href="">a</a>', isHandled: true },
  { what: "a block's own control", html: `<div data-node-view-wrapper>${link}</div>` },
  {
    what: "a link in a block's text",
    html: `<div data-node-view-wrapper><div data-node-view-content>${link}</div></div>`,
    opens: 'push',
  },
  { what: 'a file', html: file, opens: 'preview' },
  { what: 'a file with the middle button', html: file, click: { button: 1 }, opens: 'background-tab' },
  { what: 'the same where there are tabs', html: file, click: { button: 1 }, hasTabs: true, opens: 'preview' },
])('a click on $what opens $opens', ({ html, click, hasTabs = false, opens, isHandled = Boolean(opens) }) => {
  const opened = vi.fn()
  const text = document.createElement('div')
  text.innerHTML = html
  text.addEventListener('auxclick', (event) =>
    followLink(event, {
      hasTabs,
      openAttachment: (address) => address === '/file' && (opened('preview'), true),
      open: (_, intent) => opened(intent),
    }),
  )
  const event = new MouseEvent('auxclick', { bubbles: true, cancelable: true, ...click })
  text.querySelector('a')!.dispatchEvent(event)
  expect(event.defaultPrevented).toBe(isHandled)
  expect(opened.mock.calls.flat()).toEqual(opens ? [opens] : [])
})
