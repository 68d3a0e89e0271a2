import { I18nProvider } from '@quorvel/core/i18n/i18n-provider.tsx'
import english from '@quorvel/core/locales/en.ts'
import { TooltipProvider } from '@quorvel/ui/components/tooltip.tsx'
import '@quorvel/ui/styles.css'
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { createRef } from 'react'
import { beforeEach, expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { page, userEvent } from 'vitest/browser'
import type { ContentEditorHandle } from '../../content-editor-handle.ts'
import { ContentEditor } from '../../content-editor.tsx'

const texts = { en: english }

async function write(value: string) {
  const ref = createRef<ContentEditorHandle>()
  await render(
    <I18nProvider locale="en" resources={texts}>
      <QueryClientProvider client={new QueryClient()}>
        <TooltipProvider>
          <div className="written-content" style={{ marginTop: 60 }}>
            <ContentEditor ref={ref} ariaLabel="Text" defaultValue={value} />
          </div>
        </TooltipProvider>
      </QueryClientProvider>
    </I18nProvider>,
  )
  await expect.element(page.getByRole('textbox', { name: 'Text' })).toBeVisible()
  return { text: () => ref.current!.getMarkdown() }
}

const view = () => document.querySelector<HTMLElement>('[data-dynamic-block]')?.dataset['dynamicBlockView']

beforeEach(() => sessionStorage.clear())

it('shows a page while it is written, and takes a title for it', async () => {
  const { text } = await write('before\n\n```html width=3\n<p>Hello</p>\n```')
  await expect.poll(view).toBe('preview')
  await page.getByText('HTML', { exact: true }).hover()
  await page.getByRole('button', { name: 'HTML', exact: true }).click()
  await userEvent.keyboard('My "page"{Enter}')
  await expect.poll(text).toBe(`before\n\n\`\`\`html width=3 title='My "page"'\n<p>Hello</p>\n\`\`\``)
  await page.getByRole('button', { name: 'My "page"' }).click()
  await userEvent.keyboard('Other{Escape}')
  await expect.element(page.getByRole('button', { name: 'My "page"' })).toBeVisible()
  await page.getByRole('tab', { name: 'Code' }).click()
  await page.getByText('Hello').click()
  await userEvent.keyboard('{End}!')
  await expect.poll(text).toContain('<p>Hello</p>!')
})

it('is selected as a whole by the arrow keys, and opened by Enter', async () => {
  const { text } = await write('a\n\n```html\n<p>b</p>\n```\n\n```html\n<p>c</p>\n```')
  await page.getByText('a', { exact: true }).click()
  await userEvent.keyboard('{ArrowDown}')
  await expect.poll(() => document.querySelectorAll('.ProseMirror-selectednode').length).toBe(1)
  await userEvent.keyboard('{Enter}')
  const views = () =>
    [...document.querySelectorAll<HTMLElement>('[data-dynamic-block]')].map(
      ({ dataset }) => dataset['dynamicBlockView'],
    )
  await expect.poll(views).toEqual(['source', 'preview'])
  await userEvent.keyboard('x')
  expect(text()).toBe('a\n\n```html\nx<p>b</p>\n```\n\n```html\n<p>c</p>\n```')
  await page.getByRole('tab', { name: 'Preview' }).first().click()
  await expect.poll(() => document.querySelectorAll('.ProseMirror-selectednode').length).toBe(1)
})

it('begins a new diagram with its code', async () => {
  const { text } = await write('')
  await page.getByRole('textbox').click()
  await userEvent.keyboard('```mermaid flowchart LR{Enter}A-->B')
  expect(text()).toBe('```mermaid\nflowchart LR\nA-->B\n```')
  expect(view()).toBe('source')
  await page.getByRole('tab', { name: 'Preview' }).click()
  await expect.poll(() => document.querySelector('iframe')?.srcdoc).toContain('flowchart')
})

it('copies plain code and tells its language', async () => {
  await write('```js\nconst a = 1\n```')
  await page.getByText('const a').hover()
  await expect.element(page.getByText('js', { exact: true })).toBeVisible()
  await page.getByRole('button', { name: 'Copy code' }).click()
  await expect.poll(() => document.querySelector('[data-copied]')).toBeTruthy()
  expect(document.querySelector('pre .hljs-keyword')?.textContent).toBe('const')
})

it('frames a table, whose cells are written as before', async () => {
  const { text } = await write('| a | b |\n| --- | --- |\n| c | d |')
  await page.getByRole('cell', { name: 'c' }).click()
  await userEvent.keyboard('{End}!{Tab}x')
  expect(text()).toBe('| a | b |\n| --- | --- |\n| c! | x |')
  const handle = page.getByRole('separator', { name: 'Resize the column “a”' })
  ;(handle.element() as HTMLElement).focus()
  await userEvent.keyboard('{ArrowRight}{ArrowRight}')
  expect(document.querySelector('[data-resized] col')).toBeTruthy()
  await page.getByRole('table').hover()
  const expand = page.getByRole('button', { name: 'Expand table' })
  await expect.element(expand).toHaveStyle({ pointerEvents: 'auto' })
  await expand.click()
  await expect.element(page.getByRole('dialog').getByText('c!')).toBeVisible()
  expect(text()).toBe('| a | b |\n| --- | --- |\n| c! | x |')
})

it('brings a removed file back by Ctrl+Z, although the text did not have the focus', async () => {
  const value = 'one\n\n!file[notes.txt](https://team.example/notes.txt)\n\ntwo'
  const { text } = await write(value)
  const remove = page.getByRole('button', { name: 'Remove file' })
  await remove.click()
  expect(text()).toBe('one\n\ntwo')
  await userEvent.keyboard('{Control>}z{/Control}')
  expect(text()).toBe(value)
  await page.getByText('two').click()
  await remove.click()
  await userEvent.keyboard('!')
  expect(text()).toBe('one\n\ntwo!')
})

it.each([
  ['file', '!file[notes.txt](https://team.example/notes.txt)'],
  ['diagram', '```mermaid\ngraph LR\n```'],
])('keeps a %s that the arrow keys have selected when text is typed', async (_name, block) => {
  const { text } = await write(`one\n\n${block}\n\ntwo`)
  await page.getByText('one').click()
  await userEvent.keyboard('{End}{ArrowDown}so')
  expect(text()).toBe(`one\n\n${block}\n\nso\n\ntwo`)
})
