/*
 * Mounts an editor for browser tests and reads its menu from the page. The readers at the end
 * query the whole document on each call, so they need nothing from `write` and reflect the current
 * state.
 */
import '@quorvel/ui/styles.css'
import { createRef, useState, type ComponentProps } from 'react'
import { expect } from 'vitest'
import { page } from 'vitest/browser'
import { show, type Workspace } from '../../../issues/pickers/pickers.test-support.tsx'
import type { ContentEditorHandle } from '../../content-editor-handle.ts'
import { ContentEditor } from '../../content-editor.tsx'

type Props = ComponentProps<typeof ContentEditor>

/** Renders a focused editor in a workspace, for testing the menus at its caret. */
export async function write(first: Props = {}, workspace: Workspace = {}) {
  const ref = createRef<ContentEditorHandle>()
  let bring: (props: Props) => void = () => {}
  const Host = () => {
    const [props, setProps] = useState(first)
    // Lets a test change props from outside React. The new object replaces the old one, so props
    // left out are dropped, not merged.
    bring = setProps
    return <ContentEditor ref={ref} ariaLabel="Text" {...props} />
  }
  const screen = await show(
    <div className="p-8 pt-40">
      <Host />
    </div>,
    workspace,
  )
  const text = page.getByRole('textbox', { name: 'Text' })
  await expect.element(text).toBeVisible()
  ref.current!.focusAtCoords({ x: -1, y: -1 })
  await expect.element(text).toHaveFocus()
  return { ...screen, text, handle: ref.current!, bring: (props: Props) => bring(props) }
}

export const menu = () => document.querySelector<HTMLElement>('[data-qv="editor-menu"]')
/**
 * Gives an empty array both without a menu and for a menu without options.
 */
export const rowTexts = () => [...(menu()?.querySelectorAll('[role=option]') ?? [])].map((row) => row.textContent)
export const highlightedText = () => menu()?.querySelector('[data-highlighted]')?.textContent
