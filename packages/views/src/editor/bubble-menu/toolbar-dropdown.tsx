/*
 * Shows a button that opens a menu of mutually exclusive formats, with a check mark at the active
 * one. The open state lives here, while the choices and their effects come from the caller. Arrow
 * keys move through the rows by way of `stepThrough`. The popup carries the menu's id in the
 * `TOOLBAR_PART` attribute, so that focus inside it still counts as focus in the bubble menu,
 * although it may render elsewhere in the page.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { Popover, PopoverContent, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { toggleVariants } from '@quorvel/ui/components/toggle.tsx'
import { menuIndicator, menuRow } from '@quorvel/ui/lib/menu-styles.ts'
import type { Editor } from '@tiptap/core'
import { Check, ChevronDown, type LucideIcon } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { stepThrough } from './step-through.ts'
import { TOOLBAR_PART } from './use-selection-in-use.ts'

export interface ToolbarChoice {
  /**
   * Also serves as the React key of the row, so it must be unique within one dropdown.
   */
  label: string
  icon: LucideIcon
  isActive: boolean
  choose: () => void
}

interface ToolbarDropdownProps {
  editor: Editor
  menuId: string
  label: string
  isPressed?: boolean
  choices: ToolbarChoice[]
  children: ReactNode
}

/** A dropdown with formats for the selected blocks. It takes the focus, because keys would otherwise replace the selected text. */
export function ToolbarDropdown({ editor, menuId, label, isPressed, choices, children }: ToolbarDropdownProps) {
  const [isOpen, setIsOpen] = useState(false)
  // Hands the focus back to the text. The popover doesn't do this itself, because `finalFocus` is
  // false, and that leaves the decision to `onOpenChange`: Escape ends here, a click elsewhere
  // doesn't.
  const close = () => {
    setIsOpen(false)
    editor.view.focus()
  }
  // The popover is controlled, so a click on a row has to close it explicitly. If `choose` throws,
  // the menu stays open.
  const run = (choose: () => void) => {
    choose()
    close()
  }
  return (
    <Popover
      open={isOpen}
      onOpenChange={(open, { reason }) => {
        // If the user clicked or focused something else, the focus must stay there.
        if (open || reason === 'outside-press' || reason === 'focus-out') setIsOpen(open)
        else close()
      }}
    >
      <TooltipHint label={label} sideOffset={8}>
        <PopoverTrigger
          aria-label={label}
          aria-haspopup="menu"
          aria-pressed={isPressed}
          data-pressed={isPressed ? '' : undefined}
          className={toggleVariants({ size: 'sm' })}
        >
          {children}
          <ChevronDown size={12} />
        </PopoverTrigger>
      </TooltipHint>
      <PopoverContent
        role="menu"
        align="start"
        sideOffset={8}
        finalFocus={false}
        onMouseDown={(event) => event.preventDefault()}
        onKeyDown={(event) => stepThrough(event, 'ArrowUp', 'ArrowDown')}
        className="w-auto min-w-44 gap-0 rounded-menu p-1"
        {...{ [TOOLBAR_PART]: menuId }}
      >
        {choices.map(({ label: name, icon: Icon, isActive, choose }) => (
          <button
            key={name}
            type="button"
            role="menuitemradio"
            aria-checked={isActive}
            className={cn(menuRow, 'pr-8 text-left hover:bg-accent focus-visible:bg-accent')}
            onClick={() => run(choose)}
          >
            <Icon size={16} />
            {name}
            {isActive && (
              <span className={menuIndicator}>
                <Check size={16} />
              </span>
            )}
          </button>
        ))}
      </PopoverContent>
    </Popover>
  )
}
