/*
 * Offers the bulleted, numbered and task list in one dropdown. The toolbar passes in the
 * formatting, which marks the active choice, and each choice focuses the text before it changes
 * the list.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Editor } from '@tiptap/core'
import { List, ListOrdered, ListTodo } from 'lucide-react'
import { inText } from './in-text.ts'
import type { Formatting } from './formatting.ts'
import { ToolbarDropdown } from './toolbar-dropdown.tsx'

interface ListDropdownProps {
  editor: Editor
  menuId: string
  formatting: Formatting
}

export function ListDropdown({ editor, menuId, formatting }: ListDropdownProps) {
  const { t } = useT('editor')
  // The dropdown's button looks pressed if one of the three is active, so it shows that there is a
  // list, and the open menu shows which.
  const { bulletList, orderedList, taskList } = formatting
  return (
    <ToolbarDropdown
      {...{ editor, menuId }}
      label={t(($) => $.bubble_menu.list)}
      isPressed={bulletList || orderedList || taskList}
      choices={[
        {
          label: t(($) => $.bubble_menu.list_dropdown.bullet_list),
          icon: List,
          isActive: bulletList,
          // A toggle: choosing the active kind again takes the text out of the list.
          choose: () => inText(editor).toggleBulletList(),
        },
        {
          label: t(($) => $.bubble_menu.list_dropdown.ordered_list),
          icon: ListOrdered,
          isActive: orderedList,
          choose: () => inText(editor).toggleOrderedList(),
        },
        {
          label: t(($) => $.bubble_menu.list_dropdown.task_list),
          icon: ListTodo,
          isActive: taskList,
          choose: () => inText(editor).toggleTaskList(),
        },
      ]}
    >
      <List size={16} />
    </ToolbarDropdown>
  )
}
