/*
 * Offers normal text and three heading levels in a dropdown whose label names the current one. The
 * level comes from the toolbar, and each choice focuses the text before it changes the block.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Editor } from '@tiptap/core'
import { Heading1, Heading2, Heading3, Type } from 'lucide-react'
import { inText } from './in-text.ts'
import { ToolbarDropdown } from './toolbar-dropdown.tsx'

interface HeadingDropdownProps {
  editor: Editor
  menuId: string
  level: number | undefined
}

export function HeadingDropdown({ editor, menuId, level }: HeadingDropdownProps) {
  const { t } = useT('editor')
  // Level 2 gives 'H2', and no heading gives the translated word for text.
  const text = level ? `H${level}` : t(($) => $.bubble_menu.heading_dropdown.text)
  const heading = (its: 1 | 2 | 3) => ({
    isActive: level === its,
    // A toggle, so choosing the level that is already active turns the heading back into a
    // paragraph.
    choose: () => inText(editor).toggleHeading({ level: its }),
  })
  return (
    <ToolbarDropdown
      {...{ editor, menuId }}
      label={text}
      choices={[
        {
          label: t(($) => $.bubble_menu.heading_dropdown.normal_text),
          icon: Type,
          isActive: level === undefined,
          choose: () => inText(editor).setParagraph(),
        },
        { label: t(($) => $.bubble_menu.heading_dropdown.heading_1), icon: Heading1, ...heading(1) },
        { label: t(($) => $.bubble_menu.heading_dropdown.heading_2), icon: Heading2, ...heading(2) },
        { label: t(($) => $.bubble_menu.heading_dropdown.heading_3), icon: Heading3, ...heading(3) },
      ]}
    >
      {text}
    </ToolbarDropdown>
  )
}
