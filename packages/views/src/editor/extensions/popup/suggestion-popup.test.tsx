import { contextMenuOriginRef, OVERLAY_OWNER } from '@quorvel/ui/lib/context-menu-origin.ts'
import { Dialog, DialogContent, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { expect, it, vi } from 'vitest'
import { cdp, page, userEvent } from 'vitest/browser'
import { show } from '../../../issues/pickers/pickers.test-support.tsx'
import { ContentEditor } from '../../content-editor.tsx'
import { highlightedText, menu, rowTexts, write } from './caret-menu.test-support.tsx'

const blocks = { enableSlashCommands: true, slashCommandMode: 'blocks' } as const
const isGone = () => vi.waitFor(() => expect(menu()).toBeNull())

it('is there, in its place, in the very frame after the key', async () => {
  await write(blocks)
  const text = document.activeElement!
  await new Promise((resolve) => requestAnimationFrame(resolve))
  const drawn = new Promise<DOMRect | undefined>((resolve) => {
    text.addEventListener(
      'beforeinput',
      () => requestAnimationFrame(() => setTimeout(() => resolve(menu()?.getBoundingClientRect()))),
      { once: true },
    )
  })
  await userEvent.keyboard('/')
  const place = await drawn
  const trigger = document.querySelector('.suggestion')!.getBoundingClientRect()
  expect(place?.top).toBeGreaterThan(trigger.bottom)
  expect(Math.abs(place!.left - trigger.left)).toBeLessThan(6)
})

it('closes by Escape, which nothing around the text hears, and stays closed until another trigger', async () => {
  await write(blocks)
  const heard = vi.fn()
  document.addEventListener('keydown', heard, { once: true })
  await userEvent.keyboard('/he{Escape}')
  document.removeEventListener('keydown', heard)
  expect(heard.mock.calls.map(([event]) => event.key)).not.toContain('Escape')
  await isGone()
  await userEvent.keyboard('a')
  expect(menu()).toBeNull()
  await userEvent.keyboard(' /')
  expect(menu()).not.toBeNull()
})

it('closes when the person turns to something else, but not for the menu, the text, or a context menu of the text', async () => {
  const { text } = await write(blocks)
  const [elsewhere, contextMenu] = [document.createElement('button'), document.createElement('div')]
  document.body.append(elsewhere, contextMenu)
  const release = contextMenuOriginRef(text.element())(contextMenu)
  const press = (target: Element) => target.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
  await userEvent.keyboard('/')
  for (const inside of [menu()!, text.element(), contextMenu]) press(inside)
  expect(rowTexts()).toHaveLength(12)
  press(elsewhere)
  await isGone()

  await userEvent.keyboard(' /')
  elsewhere.focus()
  await isGone()
  release?.()
  elsewhere.remove()
  contextMenu.remove()
})

it('works inside a dialog, which stays open', async () => {
  await show(
    <Dialog open>
      <DialogContent {...{ [OVERLAY_OWNER]: 'composer' }}>
        <DialogTitle>Comment</DialogTitle>
        <ContentEditor {...blocks} ariaLabel="Text" />
      </DialogContent>
    </Dialog>,
  )
  await page.getByRole('textbox', { name: 'Text' }).click()
  await userEvent.keyboard('/')
  expect(menu()!.closest(`[${OVERLAY_OWNER}]`)?.getAttribute(OVERLAY_OWNER)).toBe('composer')
  await page.getByRole('option', { name: 'Heading 2' }).click()
  await userEvent.keyboard('Plan')
  await expect.element(page.getByRole('heading', { name: 'Plan' })).toBeVisible()
})

it('leaves code as it is', async () => {
  const { handle } = await write({ ...blocks, defaultValue: '```\na\n```\n\n`b`' })
  handle.focusAtAnchor({ block: 0, offset: 1, bias: 0 })
  await userEvent.keyboard(' / ')
  expect(menu()).toBeNull()
})

it('hears nothing of the keys with which an input method composes', async () => {
  const { handle } = await write(blocks)
  const browser = cdp() as unknown as { send: (method: string, params: object) => Promise<unknown> }
  const compose = (text: string) =>
    browser.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })
  await userEvent.keyboard('/')
  await compose('bi')
  await compose('biao')
  const enter = new KeyboardEvent('keydown', { key: 'Enter', isComposing: true, bubbles: true, cancelable: true })
  document.activeElement!.dispatchEvent(enter)
  expect([enter.defaultPrevented, handle.getMarkdown()]).toEqual([false, '/biao'])
  await browser.send('Input.insertText', { text: '表格' })
  await vi.waitFor(() => expect(highlightedText()).toBe('Table'))
  await userEvent.keyboard('{Enter}')
  expect(handle.getMarkdown()).toContain('| --- |')
})
