import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { TooltipProvider } from '@quorvel/ui/components/tooltip.tsx'
import { OVERLAY_OWNER } from '@quorvel/ui/lib/context-menu-origin.ts'
import { popupSurface } from '@quorvel/ui/lib/popup.ts'
import type { Editor, EditorEvents } from '@tiptap/core'
import { isChangeOrigin } from '@tiptap/extension-collaboration'
import { TextSelection } from '@tiptap/pm/state'
import { useEffect, useId, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { FormatToolbar } from './format-toolbar.tsx'
import { LinkEditBar } from './link-edit-bar.tsx'
import { stepThrough } from './step-through.ts'
import { useMenuPlace } from './use-menu-place.ts'
import { TOOLBAR_PART, useSelectionInUse } from './use-selection-in-use.ts'

/** An additional action in the menu over selected text. */
export interface SelectionAction {
  label: string
  /** Return false to keep the selection and the menu open. */
  onSelect: () => boolean | void
}

interface EditorBubbleMenuProps {
  editor: Editor
  /** The issue to which the text belongs. */
  currentIssueId?: string | undefined
  selectionAction?: SelectionAction | undefined
}

/** The menu over selected text. It mounts on first use, because most editors on a page never show theirs. */
export function EditorBubbleMenu(props: EditorBubbleMenuProps) {
  const { editor, selectionAction } = props
  const menuId = useId()
  const isInUse = useSelectionInUse(editor, menuId, selectionAction !== undefined)
  const [isMade, setIsMade] = useState(false)
  if (isInUse && !isMade) setIsMade(true)
  return isMade && createPortal(<Menu {...props} menuId={menuId} isShown={isInUse} />, document.body)
}

interface MenuProps extends EditorBubbleMenuProps {
  menuId: string
  isShown: boolean
}

function Menu({ editor, currentIssueId, selectionAction, menuId, isShown }: MenuProps) {
  const { t } = useT('editor')
  const menu = useRef<HTMLDivElement>(null)
  const [isEditingLink, setIsEditingLink] = useState(false)
  const isOpen = useMenuPlace(editor, menu, isShown) && isShown
  if (isEditingLink && !isShown) setIsEditingLink(false)

  useEffect(() => {
    const showToolbar = ({ transaction }: EditorEvents['selectionUpdate']) => {
      // If another user edits the text above, the selection's position changes although its text doesn't.
      if (!isChangeOrigin(transaction)) setIsEditingLink(false)
    }
    editor.on('selectionUpdate', showToolbar)
    return () => void editor.off('selectionUpdate', showToolbar)
  }, [editor])

  useEffect(() => {
    if (!isOpen) return undefined
    const { view } = editor
    const onKeyDown = (event: KeyboardEvent) => {
      // Alt+F10 is the usual shortcut for moving the focus to an editor's toolbar.
      if (event.key === 'F10' && event.altKey) menu.current?.querySelector('button')?.focus()
      else if (event.key === 'Escape' && !isImeComposing(event)) {
        const list = menu.current?.querySelector<HTMLElement>('[aria-expanded=true]')
        if (list) list.click()
        // Collapses the selection, which closes the menu.
        else view.dispatch(view.state.tr.setSelection(TextSelection.near(view.state.selection.$to, -1)))
      } else return
      event.preventDefault()
      event.stopPropagation()
    }
    // A capturing listener runs before the editor's own Escape shortcut, which leaves the text, and before a surrounding
    // dialog closes.
    view.dom.addEventListener('keydown', onKeyDown, true)
    return () => view.dom.removeEventListener('keydown', onKeyDown, true)
  }, [editor, isOpen])

  return (
    <TooltipProvider delay={300}>
      <div
        ref={menu}
        role="toolbar"
        tabIndex={-1}
        aria-label={t(($) => $.bubble_menu.label)}
        data-qv="editor-toolbar"
        data-mode={isEditingLink ? 'link' : 'format'}
        data-state={isOpen ? 'open' : 'closed'}
        className={cn(
          popupSurface,
          'fixed z-50 w-max max-w-[calc(100vw-1rem)] rounded-menu p-1 transition-opacity duration-(--duration-micro)',
          'data-[state=closed]:invisible data-[state=closed]:opacity-0 motion-reduce:transition-none',
        )}
        onMouseDown={(event) => {
          // Keeps the text selected.
          if (!(event.target instanceof HTMLInputElement)) event.preventDefault()
        }}
        onKeyDown={(event) => stepThrough(event, 'ArrowLeft', 'ArrowRight')}
        // Captured before the focused button's tooltip can handle Escape. An open list still handles it itself.
        onKeyDownCapture={(event) => {
          if (event.key !== 'Escape' || !event.currentTarget.contains(event.target as Node)) return
          event.stopPropagation()
          if (isImeComposing(event.nativeEvent)) return
          setIsEditingLink(false)
          editor.view.focus()
        }}
        {...{ [TOOLBAR_PART]: menuId }}
        {...{ [OVERLAY_OWNER]: editor.view.dom.closest(`[${OVERLAY_OWNER}]`)?.getAttribute(OVERLAY_OWNER) }}
      >
        <div
          key={String(isEditingLink)}
          className="flex animate-in flex-wrap items-center gap-0.5 duration-[120ms] fade-in motion-reduce:animate-none"
        >
          {isEditingLink ? (
            <LinkEditBar editor={editor} onDone={() => setIsEditingLink(false)} />
          ) : (
            <FormatToolbar
              {...{ editor, menuId, isOpen, currentIssueId, selectionAction }}
              onEditLink={() => setIsEditingLink(true)}
            />
          )}
        </div>
      </div>
    </TooltipProvider>
  )
}
