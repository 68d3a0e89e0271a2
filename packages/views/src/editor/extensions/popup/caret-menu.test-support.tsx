import { createRef, type ComponentProps } from 'react'
import { expect } from 'vitest'
import { page } from 'vitest/browser'
import { show, type Workspace } from '../../../issues/components/pickers/pickers.test-support.tsx'
import type { ContentEditorHandle } from '../../content-editor-handle.ts'
import { ContentEditor } from '../../content-editor.tsx'

/** An editor with the focus in a workspace, and the menu that opens at its caret. */
export async function write(props: ComponentProps<typeof ContentEditor> = {}, workspace: Workspace = {}) {
  const ref = createRef<ContentEditorHandle>()
  const screen = await show(
    <div className="mt-100">
      <ContentEditor ref={ref} ariaLabel="Text" {...props} />
    </div>,
    workspace,
  )
  const text = page.getByRole('textbox', { name: 'Text' })
  await expect.element(text).toBeVisible()
  ref.current!.focusAtCoords({ x: -1, y: -1 })
  return { ...screen, text, handle: ref.current! }
}

export const menu = () => document.querySelector<HTMLElement>('[data-qv="editor-menu"]')
export const rowTexts = () => [...(menu()?.querySelectorAll('[role=option]') ?? [])].map((row) => row.textContent)
export const highlightedText = () => menu()?.querySelector('[data-highlighted]')?.textContent
