/*
 * Renders one format button of the bubble menu. The mark's name is the key that ties together its
 * command, icon, chord, translated label and pressed state. The button keeps no state of its own:
 * a press runs the command on the editor, and the button only looks different once the parent
 * passes a new `formatting`.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { createShortcutChord, type ShortcutChord } from '@quorvel/core/shortcuts/shortcut-chord.ts'
import type { Editor } from '@tiptap/core'
import { Bold, Code, Highlighter, Italic, Strikethrough, type LucideIcon } from 'lucide-react'
import { inText } from './in-text.ts'
import type { Formatting } from './formatting.ts'
import { ToolbarToggle } from './toolbar-toggle.tsx'

/** Each action focuses the text and toggles the format of the selection. */
export const toggleMarkActions = {
  bold: (editor: Editor) => inText(editor).toggleBold(),
  italic: (editor: Editor) => inText(editor).toggleItalic(),
  strike: (editor: Editor) => inText(editor).toggleStrike(),
  code: (editor: Editor) => inText(editor).toggleCode(),
  highlight: (editor: Editor) => inText(editor).toggleHighlight(),
}
/**
 * Derived from the actions, so a new action doesn't compile until it also has an entry in
 * `markVisuals` and in `labels`.
 */
type MarkName = keyof typeof toggleMarkActions

/**
 * The chords are only handed on for display here. A press of the button goes through
 * `toggleMarkActions` instead.
 */
const markVisuals: Record<MarkName, { icon: LucideIcon; chord: ShortcutChord }> = {
  bold: { icon: Bold, chord: createShortcutChord('B', { primary: true }) },
  italic: { icon: Italic, chord: createShortcutChord('I', { primary: true }) },
  strike: { icon: Strikethrough, chord: createShortcutChord('S', { primary: true, shift: true }) },
  code: { icon: Code, chord: createShortcutChord('E', { primary: true }) },
  highlight: { icon: Highlighter, chord: createShortcutChord('H', { primary: true, shift: true }) },
}

interface MarkButtonProps {
  editor: Editor
  mark: MarkName
  formatting: Formatting
}

export function MarkButton({ editor, mark, formatting }: MarkButtonProps) {
  const { t } = useT('editor')
  const { icon: Icon, chord } = markVisuals[mark]
  // Built during rendering, because `t` comes from a hook.
  const labels: Record<MarkName, string> = {
    bold: t(($) => $.bubble_menu.bold),
    italic: t(($) => $.bubble_menu.italic),
    strike: t(($) => $.bubble_menu.strikethrough),
    code: t(($) => $.bubble_menu.code),
    highlight: t(($) => $.bubble_menu.highlight),
  }
  return (
    <ToolbarToggle
      label={labels[mark]}
      chord={chord}
      pressed={formatting[mark]}
      onPressedChange={() => toggleMarkActions[mark](editor)}
    >
      <Icon size={16} />
    </ToolbarToggle>
  )
}
