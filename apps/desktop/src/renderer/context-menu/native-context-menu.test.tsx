import type { ContextMenuCommand, ContextMenuRequest } from '@quorvel/core/desktop/bridge.ts'
import { I18nProvider } from '@quorvel/core/i18n/i18n-provider.tsx'
import { loadTexts } from '@quorvel/core/locales/load-texts.ts'
import { useContextMenuScope } from '@quorvel/views/context-menu/context-menu-scopes.ts'
import type { ReactNode } from 'react'
import { afterEach, expect, it, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { page, userEvent, type Locator } from 'vitest/browser'
import '../app.css'
import { NativeContextMenu } from './native-context-menu.tsx'
import { tableToMarkdown } from './table-to-markdown.ts'

const texts = await loadTexts('en')
const nothing: Omit<ContextMenuRequest, 'id' | 'x' | 'y'> = {
  isEditable: false,
  canCut: false,
  canCopy: false,
  canPaste: false,
  canSelectAll: false,
  suggestions: [],
  canAddToDictionary: false,
  hasLink: false,
  hasImage: false,
}

/** The commands that the main process received, with the focus and selection at that time. */
let commands: (ContextMenuCommand & { focus: string | undefined; selected: string })[]
let stopAnswering = () => {}
afterEach(() => stopAnswering())

/**
 * Renders a page with a fake main process, which requests a menu for every right-click that the page doesn't handle.
 */
async function show(content: ReactNode, offered: Partial<ContextMenuRequest> = {}) {
  commands = []
  let clicks = 0
  const receive = new Set<(request: ContextMenuRequest) => void>()
  const hear = (event: MouseEvent) => {
    if (event.defaultPrevented) return
    event.preventDefault()
    const request = { ...nothing, ...offered, id: ++clicks, x: event.clientX, y: event.clientY }
    setTimeout(() => receive.forEach((send) => send(request)))
  }
  window.addEventListener('contextmenu', hear)
  stopAnswering = () => window.removeEventListener('contextmenu', hear)
  vi.stubGlobal('desktopAPI', {
    onContextMenu(callback: (request: ContextMenuRequest) => void) {
      receive.add(callback)
      return () => receive.delete(callback)
    },
    runContextMenuCommand: (command: ContextMenuCommand) =>
      commands.push({ ...command, focus: document.activeElement?.tagName, selected: String(document.getSelection()) }),
  })
  await render(
    <I18nProvider locale="en" resources={texts}>
      <NativeContextMenu />
      {content}
    </I18nProvider>,
  )
}

const rightClick = (on: Locator) => on.click({ button: 'right' })
const items = () =>
  page
    .getByRole('menuitem')
    .elements()
    .map((item) => item.firstChild?.parentElement?.innerText.split('\n')[0])
const reply = vi.fn()

function Comment({ children }: { children: ReactNode }) {
  const scope = useContextMenuScope(() => ({
    label: 'Comment',
    groups: [[], [{ key: 'reply', label: 'Reply', onSelect: reply }]],
    selectionActions: (text) => [{ key: 'issue', label: `New issue from ${text}`, onSelect: reply }],
  }))
  return <section ref={scope}>{children}</section>
}

it('offers what can be done with a link, and last what can be done with the comment around it', async () => {
  await show(
    <Comment>
      <a href="https://team.example/page">Look here</a>
    </Comment>,
    { hasLink: true },
  )
  await rightClick(page.getByText('Look here'))
  await expect.element(page.getByText('https://team.example/page')).toBeVisible()
  expect(items()).toEqual(['Open link', 'Copy link', 'Comment'])

  await expect.element(page.getByRole('menu')).toHaveFocus()
  await userEvent.keyboard('{End}{ArrowRight}{Enter}')
  await vi.waitFor(() => expect(reply).toHaveBeenCalledOnce())
  expect(commands).toEqual([])
})

it('pastes into the field that was clicked, and corrects its words', async () => {
  const offered = { isEditable: true, canPaste: true, suggestions: ['their', 'there'], canAddToDictionary: true }
  await show(<input aria-label="Name" defaultValue="thier" />, offered)
  const field = page.getByRole('textbox')
  await rightClick(field)
  await page.getByRole('menuitem', { name: 'Paste' }).click()
  await vi.waitFor(() => expect(commands).toMatchObject([{ id: 1, type: 'paste', focus: 'INPUT' }]))

  await rightClick(field)
  await expect.element(page.getByRole('menuitem', { name: 'there' })).toBeVisible()
  expect(items()).toEqual(['their', 'there', 'Add to dictionary', 'Paste'])
  await page.getByRole('menuitem', { name: 'there' }).click()
  await vi.waitFor(() => expect(commands[1]).toMatchObject({ id: 2, type: 'replaceMisspelling', index: 1 }))
})

it('keeps the selected words for what acts on them', async () => {
  await show(
    <Comment>
      <pre>
        <code>npm start</code>
      </pre>
    </Comment>,
    { canCopy: true },
  )
  const code = page.getByText('npm start')
  document.getSelection()!.selectAllChildren(code.element())
  await rightClick(code)
  await expect.element(page.getByRole('menuitem', { name: 'Copy code' })).toBeVisible()
  expect(items()).toEqual(['Copy', 'New issue from npm start', 'Copy code', 'Comment'])
  await page.getByText('Copy', { exact: true }).click()
  await vi.waitFor(() => expect(commands).toMatchObject([{ type: 'copy', selected: 'npm start' }]))
})

it('gives the focus back to the page, not to its first field', async () => {
  await show(
    <main tabIndex={-1}>
      <input />
      <p>Plain words</p>
    </main>,
    { canCopy: true },
  )
  await rightClick(page.getByText('Plain words'))
  await expect.element(page.getByRole('menu')).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await vi.waitFor(() => expect(document.activeElement?.tagName).toBe('MAIN'))
})

it('opens no menu where nothing can be done, and moves with the next click', async () => {
  await show(
    <>
      <p>Plain words</p>
      <pre>One</pre>
      <pre style={{ marginTop: 300 }}>Two</pre>
    </>,
  )
  await rightClick(page.getByText('Plain words'))
  await rightClick(page.getByText('One'))
  const menu = page.getByRole('menu')
  await expect.element(menu).toBeVisible()
  const top = menu.element().getBoundingClientRect().top
  const two = page.getByText('Two').element().getBoundingClientRect()
  await userEvent.click(document.documentElement, {
    button: 'right',
    position: { x: two.x + 5, y: two.y + 5 },
    force: true,
  })
  await vi.waitFor(() => expect(menu.element().getBoundingClientRect().top).toBeGreaterThan(top + 200))
})

it('opens the menu of a focused row by keyboard, once', async () => {
  const open = vi.fn<(x: number) => void>()
  await show(
    <div
      role="option"
      aria-selected
      tabIndex={0}
      onContextMenu={(event) => {
        event.preventDefault()
        open(event.clientX)
      }}
    >
      Row
    </div>,
  )
  const row = page.getByRole('option')
  row.element().focus()
  await userEvent.keyboard('{Shift>}{F10}{/Shift}')
  expect(open.mock.calls).toEqual([[row.element().getBoundingClientRect().left + 16]])
})

it('writes a table with a cell for every column, whatever a cell holds', () => {
  const table = document.createElement('table')
  table.innerHTML = `
    <thead><tr><th>Name</th><th>Age</th></tr></thead>
    <tbody><tr><td>Ann | Jo</td><td>3<br>4</td></tr><tr><td>Bo</td></tr></tbody>`
  document.body.append(table)
  expect(tableToMarkdown(table).split('\n')).toEqual([
    '| Name | Age |',
    '| --- | --- |',
    String.raw`| Ann \| Jo | 3 4 |`,
    '| Bo |  |',
  ])
  table.remove()
  expect(tableToMarkdown(document.createElement('table'))).toBe('')
})
