import '@quorvel/ui/styles.css'
import { Activity, useRef, useState, type ReactNode } from 'react'
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { ContentEditor } from '../../editor/content-editor.tsx'
import { show } from '../../issues/pickers/pickers.test-support.tsx'
import { OutlineOfBody } from './doc-outline.tsx'

const text = `
  <h2>Why</h2><p style="height: 900px"></p>
  <blockquote><h2>Quoted</h2></blockquote><h2> </h2>
  <h3>How<span class="collaborator-caret">Ada</span></h3><p style="height: 900px"></p>
`

function Page({ children }: { children: ReactNode }) {
  const [rootRef, scrollRef] = [useRef<HTMLDivElement>(null), useRef<HTMLDivElement>(null)]
  return (
    <div className="flex h-screen">
      <div ref={scrollRef} data-testid="scroller" className="flex-1 overflow-y-auto">
        <div ref={rootRef}>{children}</div>
      </div>
      <OutlineOfBody {...{ rootRef, scrollRef }} bodyKey="text" />
    </div>
  )
}

const heading = (name: string) => page.getByRole('navigation', { name: 'Outline' }).getByRole('button', { name })

it('lists the top-level headings, follows reading and writing, and scrolls to a heading', async () => {
  await show(
    <Page>
      <div className="ProseMirror" dangerouslySetInnerHTML={{ __html: text }} />
    </Page>,
  )
  await expect.element(heading('Why')).toHaveAttribute('aria-current', 'location')
  const names = () =>
    page
      .getByRole('button')
      .elements()
      .map(({ textContent }) => textContent)
  expect(names()).toEqual(['Why', 'How'])

  await heading('How').click()
  await expect.element(heading('How')).toHaveAttribute('aria-current', 'location')
  expect(document.querySelector('h3')!.getBoundingClientRect().top).toBeLessThan(100)

  document.querySelector('h2')!.firstChild!.textContent = 'Why now'
  await expect.poll(names).toEqual(['Why now', 'How'])
})

const chapter = (name: string) => `## ${name}\n\n${'Some words.\n\n'.repeat(300)}`
const longText = (
  <Page>
    <ContentEditor defaultValue={['One', 'Two', 'Three', 'Four'].map(chapter).join('')} />
  </Page>
)

it('scrolls to a heading far down in a long text', async () => {
  await show(longText)
  await expect.element(heading('One')).toHaveAttribute('aria-current', 'location')
  for (const name of ['Three', 'Two', 'Four']) {
    await heading(name).click()
    await expect.element(heading(name)).toHaveAttribute('aria-current', 'location')
    const shown = page.getByRole('heading', { name }).element().getBoundingClientRect()
    expect(shown.top).toBeGreaterThan(0)
    expect(shown.top).toBeLessThan(100)
  }
})

it('still highlights the current heading of a long text when the person returns from another tab', async () => {
  function Tab() {
    const [isHidden, setHidden] = useState(false)
    return (
      <>
        <button onClick={() => setHidden(!isHidden)}>Switch tabs</button>
        <Activity mode={isHidden ? 'hidden' : 'visible'}>{longText}</Activity>
      </>
    )
  }
  await show(<Tab />)
  await heading('Three').click()
  await expect.element(heading('Three')).toHaveAttribute('aria-current', 'location')
  const switchTabs = page.getByRole('button', { name: 'Switch tabs' })
  await switchTabs.click()
  await expect.element(heading('Three')).not.toBeInTheDocument()
  await switchTabs.click()
  await heading('Two').click()
  await expect.element(heading('Two')).toHaveAttribute('aria-current', 'location')
})
