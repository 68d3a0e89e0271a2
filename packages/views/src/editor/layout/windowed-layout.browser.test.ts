import '@quorvel/ui/styles.css'
import { Selection } from '@tiptap/pm/state'
import { expect, it, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { mountEditor } from '../testing/mount-editor.ts'
import { revealPosition } from './windowed-layout.ts'

const COUNT = 3000
const text = Array.from({ length: COUNT }, (_, index) => `${'Line '.repeat(1 + (index % 60))}${index}`).join('\n\n')

function mountLong() {
  const mounted = mountEditor(text)
  const { editor, element } = mounted
  Object.assign(element.style, { height: '600px', width: '500px', overflow: 'auto' })
  const blocks = () => [...editor.view.dom.children] as HTMLElement[]
  const isLaidOut = (block: HTMLElement) =>
    getComputedStyle(block).display !== 'none' && getComputedStyle(block).contentVisibility === 'visible'
  return {
    ...mounted,
    blocks,
    isLaidOut,
    laidOut: () => blocks().filter(isLaidOut).length,
    /** Returns the number at the end of the line at this height in the window. */
    lineAt: (y: number) => {
      const { left, top } = element.getBoundingClientRect()
      return Number(/\d+$/.exec(document.elementFromPoint(left + 20, top + y)?.textContent ?? '')?.[0])
    },
  }
}

const frames = async (count: number) => {
  for (let frame = 0; frame < count; frame += 1) await new Promise(requestAnimationFrame)
}

it('lays out a small part of a long text, wherever one scrolls', async () => {
  const { element, laidOut, lineAt } = mountLong()
  await frames(3)
  expect(laidOut()).toBeLessThan(150)
  const { scrollHeight } = element
  for (const part of [0.5, 0.1, 0.9, 1, 0.3]) {
    element.scrollTop = element.scrollHeight * part
    await frames(3)
    const line = lineAt(300)
    expect(line, `${part}`).toBeGreaterThan(COUNT * (part - 0.1))
    expect(line, `${part}`).toBeLessThan(COUNT * (part + 0.1))
    expect(laidOut()).toBeLessThan(200)
  }
  expect(Math.abs(element.scrollHeight / scrollHeight - 1)).toBeLessThan(0.1)
})

it('shows the same text at the same scroll position when a text is opened again', async () => {
  const first = mountLong()
  await frames(3)
  for (let step = 0; step < 60; step += 1) {
    first.element.scrollTop += 500
    await frames(1)
  }
  const { scrollTop } = first.element
  const line = first.lineAt(300)
  first.editor.destroy()
  first.element.remove()
  const { element, lineAt } = mountLong()
  await frames(3)
  element.scrollTop = scrollTop
  await frames(3)
  expect(lineAt(300)).toBe(line)
})

it('keeps what one reads in its place while blocks above it get their true heights', async () => {
  const { element, lineAt } = mountLong()
  await frames(3)
  element.scrollTop = element.scrollHeight / 2
  await frames(3)
  for (let step = 0; step < 40; step += 1) {
    const before = lineAt(300)
    element.scrollTop -= 100
    await frames(1)
    expect(lineAt(300)).toBeLessThanOrEqual(before)
    expect(lineAt(300)).toBeGreaterThan(before - 12)
  }
})

it('stays near what one reads when the width changes', async () => {
  const { element, lineAt } = mountLong()
  const panel = document.createElement('div')
  element.replaceWith(panel)
  panel.append(element)
  element.style.width = 'auto'
  await frames(3)
  element.scrollTop = element.scrollHeight / 2
  await frames(3)
  for (const width of ['300px', '650px']) {
    const before = lineAt(5)
    panel.style.width = width
    await frames(4)
    expect(Math.abs(lineAt(5) - before), width).toBeLessThan(30)
  }
})

it('writes where the caret is, also at the far end and when the caret is out of sight', async () => {
  const { editor, element, markdown, blocks } = mountLong()
  editor.view.focus()
  // ProseMirror undoes a jump to the start of the text within 200 ms after the focus, to work around a browser bug.
  await new Promise((resolve) => setTimeout(resolve, 250))
  await userEvent.keyboard('{Control>}{End}{/Control}!')
  await vi.waitFor(() => expect(markdown().endsWith(`${COUNT - 1}!`)).toBe(true))
  const isLastLineInSight = () => {
    const { top, height } = blocks().at(-1)!.getBoundingClientRect()
    return top + height / 2 < element.getBoundingClientRect().bottom
  }
  await vi.waitFor(() => expect(isLastLineInSight()).toBe(true))
  element.scrollTop = 0
  await frames(3)
  await userEvent.keyboard('?')
  await vi.waitFor(() => expect(markdown().endsWith(`${COUNT - 1}!?`)).toBe(true))
  await userEvent.keyboard('{Control>}{Home}{/Control}{Enter}{ArrowUp}First')
  await vi.waitFor(() => expect(markdown()).toMatch(/^First\n\nLine 0\n/))
})

it('walks through the text by arrow keys without a jump', async () => {
  const { editor } = mountLong()
  editor.view.focus()
  const { doc, tr } = editor.state
  editor.view.dispatch(tr.setSelection(Selection.near(doc.resolve(Math.floor(doc.content.size / 2)))).scrollIntoView())
  let block = editor.state.selection.$head.index(0)
  for (let press = 0; press < 60; press += 1) {
    await userEvent.keyboard('{ArrowDown}')
    const next = editor.state.selection.$head.index(0)
    expect(next - block).toBeLessThanOrEqual(1)
    expect(next - block).toBeGreaterThanOrEqual(0)
    block = next
  }
})

it('lays out a place before somebody goes there', () => {
  const { editor, blocks, isLaidOut } = mountLong()
  const block = blocks()[2000]!
  expect(isLaidOut(block)).toBe(false)
  revealPosition(editor.view, editor.view.posAtDOM(block, 0))
  expect(isLaidOut(block)).toBe(true)
})
