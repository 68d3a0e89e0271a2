/*
 * Chooses and lays out the buttons for the selected text. One formatting value decides both which
 * groups appear and which buttons look pressed. A code block leaves just the host's action, and a
 * table hides headings, lists and quotes. Marks and block buttons change the text directly, while
 * the link button hands over to its parent, which shows the link bar instead.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { Separator } from '@quorvel/ui/components/separator.tsx'
import { toggleVariants } from '@quorvel/ui/components/toggle.tsx'
import type { Editor } from '@tiptap/core'
import { Link, ListTodo, MessageSquarePlus, Quote } from 'lucide-react'
import { Fragment } from 'react'
import { CreateSubIssueButton } from './create-sub-issue-button.tsx'
import type { SelectionAction } from './editor-bubble-menu.tsx'
import { useFormatting } from './formatting.ts'
import { HeadingDropdown } from './heading-dropdown.tsx'
import { inText } from './in-text.ts'
import { ListDropdown } from './list-dropdown.tsx'
import { MarkButton } from './mark-button.tsx'
import { toggleQuote } from '../extensions/quote/toggle-quote.ts'
import { ToolbarToggle } from './toolbar-toggle.tsx'

/**
 * Each group brings the line in front of it, so a hidden group leaves no stray line. In a code
 * block the host's action has no line, because nothing precedes it.
 */
const Line = () => <Separator orientation="vertical" className="mx-1 my-1.5" />

interface FormatToolbarProps {
  editor: Editor
  menuId: string
  /**
   * Used just as a key for the heading, list and quote buttons, so these lose their local state
   * whenever the menu opens or closes.
   */
  isOpen: boolean
  /**
   * Without an issue there is no parent, so the sub-issue button is left out.
   */
  currentIssueId: string | undefined
  selectionAction: SelectionAction | undefined
  /**
   * Called whether or not the text has a link already. It opens the address field and doesn't
   * change the text.
   */
  onEditLink: () => void
}

/**
 * For example, a selection in a table cell of an issue shows the five marks, the link and the
 * sub-issue button, and then the host's action if there is one.
 */
export function FormatToolbar(props: FormatToolbarProps) {
  const { editor, menuId, isOpen, currentIssueId, selectionAction, onEditLink } = props
  const { t } = useT('editor')
  const formatting = useFormatting(editor)
  return (
    <>
      {!formatting.codeBlock && (
        <>
          {(['bold', 'italic', 'strike', 'code', 'highlight'] as const).map((mark) => (
            <MarkButton key={mark} {...{ editor, mark, formatting }} />
          ))}
          <Line />
          <ToolbarToggle label={t(($) => $.bubble_menu.link)} pressed={formatting.link} onPressedChange={onEditLink}>
            <Link size={16} />
          </ToolbarToggle>
          {/* Table cells can't contain blocks. The key remounts the list, so that it closes with the menu. */}
          {!formatting.table && (
            <Fragment key={String(isOpen)}>
              <Line />
              <HeadingDropdown {...{ editor, menuId }} level={formatting.headingLevel} />
              <ListDropdown {...{ editor, menuId, formatting }} />
              <ToolbarToggle
                label={t(($) => $.bubble_menu.task_list)}
                pressed={formatting.taskList}
                onPressedChange={() => inText(editor).toggleTaskList()}
              >
                <ListTodo size={16} />
              </ToolbarToggle>
              <ToolbarToggle
                label={t(($) => $.bubble_menu.quote)}
                pressed={formatting.blockquote}
                onPressedChange={() => toggleQuote(editor)}
              >
                <Quote size={16} />
              </ToolbarToggle>
            </Fragment>
          )}
          {currentIssueId && (
            <>
              <Line />
              <CreateSubIssueButton editor={editor} parentId={currentIssueId} />
            </>
          )}
          {selectionAction && <Line />}
        </>
      )}
      {selectionAction && (
        <TooltipHint label={selectionAction.label} sideOffset={8}>
          <button
            type="button"
            aria-label={selectionAction.label}
            className={toggleVariants({ size: 'sm' })}
            onClick={() => {
              // Collapses the selection, which closes the menu.
              if (selectionAction.onSelect() !== false) editor.commands.setTextSelection(editor.state.selection.to)
            }}
          >
            <MessageSquarePlus size={16} />
          </button>
        </TooltipHint>
      )}
    </>
  )
}
