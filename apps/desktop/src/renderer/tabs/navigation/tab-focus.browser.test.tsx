import { isInTextField, leaveFocusedField } from '@quorvel/core/lib/text-field.ts'
import { Dialog, DialogContent, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { AgentNameField } from '@quorvel/views/agents/create/form/agent-configuration-panel.tsx'
import { SessionRenameInput } from '@quorvel/views/chat/sessions/session-rename-input.tsx'
import { Composer } from '@quorvel/views/docs/discussions/composer.tsx'
import { DocTitleInput } from '@quorvel/views/docs/page/doc-title-input.tsx'
import { ContentEditor } from '@quorvel/views/editor/content-editor.tsx'
import { TitleEditor } from '@quorvel/views/editor/title-editor.tsx'
import { FindBar } from '@quorvel/views/issues/detail/find/find-bar.tsx'
import { useInPageFind } from '@quorvel/views/issues/detail/find/use-in-page-find.ts'
import { signInAs } from '@quorvel/views/testing/sign-in-as.ts'
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { Activity, useState } from 'react'
import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { getAppRouter } from '../../app-router.ts'
import { appRoutes } from '../../routes.tsx'
import { TabHost } from './tab-coordinator-host.tsx'

const nothing = () => {}

function Search() {
  const [container, setContainer] = useState<HTMLElement | null>(null)
  const find = useInPageFind(container, { units: [], root: () => null, reveal: () => nothing })
  return (
    <div ref={setContainer}>
      <FindBar find={find} />
    </div>
  )
}

/** Like a title in a table, which is a field only until it is left. */
function ShortText() {
  const [isThere, setThere] = useState(true)
  return isThere && <input aria-label="Short" ref={(field) => field?.focus()} onBlur={() => setThere(false)} />
}

/** Fields that take the focus when they appear. */
const fields = {
  'document title': <DocTitleInput focusAtStart value="" placeholder="" ariaLabel="Title" onChange={nothing} />,
  'agent name': <AgentNameField name="" error={null} compact={false} onChange={nothing} />,
  search: <Search />,
  'chat title': <SessionRenameInput initialValue="" onSubmit={nothing} onCancel={nothing} />,
  'new discussion': (
    <QueryClientProvider client={new QueryClient()}>
      <Composer focusRequest placeholder="" submitLabel="" draftKey="d" onSubmit={async () => {}} />
    </QueryClientProvider>
  ),
}
const ownEditor = <ContentEditor ariaLabel="Text" defaultValue="Hello" />
const editors = {
  editor: ownEditor,
  dialog: (
    <Dialog open>
      <DialogContent initialFocus={() => document.querySelector('input')}>
        <DialogTitle>Autopilot</DialogTitle>
        <input aria-label="Name" />
        {ownEditor}
      </DialogContent>
    </Dialog>
  ),
  'issue title': <TitleEditor placeholder="Text" defaultValue="Hello" />,
}
const ownText = <textarea aria-label="Page" />
const pages = [
  ...Object.entries(fields).map(([path, field]) => ({ path, element: [field, ownText] })),
  ...Object.entries(editors).map(([path, element]) => ({ path, element })),
  { path: 'short', element: <ShortText /> },
  { path: '*', element: ownText },
]
// Replaces the application's pages before the first call of `getAppRouter` creates the router with them.
appRoutes.splice(0, appRoutes.length, ...pages)
const router = getAppRouter()

/** A tab that is open, or hidden behind another one. */
const tab = (mode: 'visible' | 'hidden') => (
  <Activity mode={mode}>
    <TabHost tabId="1" />
  </Activity>
)

/** Presses a letter, and returns whether a shortcut could use it. */
async function isShortcut(letter: string): Promise<boolean> {
  let isFree = false
  const listen = ({ target }: KeyboardEvent) => (isFree = !isInTextField(target))
  document.addEventListener('keydown', listen, { once: true })
  await userEvent.keyboard(letter)
  document.removeEventListener('keydown', listen)
  return isFree
}

it.each([
  { name: 'Page', isFocused: true },
  { name: 'Chat beside the page', isFocused: false },
])('a page that is shown again goes on in its own text: $name, $isFocused', async ({ name, isFocused }) => {
  const frame = (mode: 'visible' | 'hidden') => (
    <>
      <textarea aria-label="Chat beside the page" />
      {tab(mode)}
    </>
  )
  const { rerender } = await render(frame('visible'))
  const text = page.getByRole('textbox', { name, exact: true })
  await text.click()
  const element = text.element() as HTMLElement
  await rerender(frame('hidden'))
  element.blur()
  await rerender(frame('visible'))
  expect(document.activeElement === element).toBe(isFocused)
})

it.each(Object.keys(fields))('a page that is shown again goes on in its text, not in its %s', async (field) => {
  signInAs('mira')
  await router.navigate(`/${field}`)
  const { rerender } = await render(tab('visible'))
  const own = page.getByRole('textbox', { name: 'Page', exact: true })
  await expect.element(own).toBeVisible()
  if (field === 'search') await userEvent.keyboard('{Control>}f{/Control}')
  await expect.poll(() => document.activeElement?.matches('input, textarea, [contenteditable=true]')).toBe(true)
  await own.click()
  await rerender(tab('hidden'))
  await rerender(tab('visible'))
  await expect.element(own).toHaveFocus()
})

it.each(Object.keys(editors))('a page that is shown again goes on at the caret of its %s', async (editor) => {
  await router.navigate(`/${editor}`)
  const queryClient = new QueryClient()
  const screen = (mode: 'visible' | 'hidden') => (
    <QueryClientProvider client={queryClient}>{tab(mode)}</QueryClientProvider>
  )
  const { rerender } = await render(screen('visible'))
  const field = page.getByRole('textbox', { name: 'Text' })
  await field.click()
  await userEvent.keyboard('{End} yu{ArrowLeft}')
  leaveFocusedField()
  await rerender(screen('hidden'))
  await rerender(screen('visible'))
  await userEvent.keyboard('o')
  await expect.element(field).toHaveTextContent('Hello you')
  await userEvent.keyboard('{Control>}zzz{/Control}')
  await expect.element(field).toHaveTextContent(/^Hello$/)
})

it('a field that saves when it is left saves once when its page is hidden, and again after more was typed', async () => {
  const save = vi.fn()
  const field = (mode: 'visible' | 'hidden') => (
    <Activity mode={mode}>
      <input aria-label="Role" onBlur={save} />
    </Activity>
  )
  const { rerender } = await render(field('visible'))
  const role = page.getByRole('textbox', { name: 'Role' })
  for (const times of [1, 2]) {
    await role.click()
    await userEvent.keyboard('a')
    leaveFocusedField()
    await rerender(field('hidden'))
    await expect.poll(() => document.activeElement).toBe(document.body)
    expect(save).toHaveBeenCalledTimes(times)
    await rerender(field('visible'))
  }
})

it('shortcuts work at once on a page whose text field was closed when the page was hidden', async () => {
  await router.navigate('/short')
  const { rerender } = await render(tab('visible'))
  const text = page.getByRole('textbox', { name: 'Short' })
  await expect.element(text).toHaveFocus()
  leaveFocusedField()
  await rerender(tab('hidden'))
  await rerender(tab('visible'))
  await expect.element(text).not.toBeInTheDocument()
  expect(await isShortcut('c')).toBe(true)
})
