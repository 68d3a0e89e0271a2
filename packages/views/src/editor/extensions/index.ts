import type { EditorOptions, Extensions } from '@tiptap/core'
import { Placeholder } from '@tiptap/extensions'
import { StarterKit } from '@tiptap/starter-kit'
import { createMarkdownSchemaExtensions, STARTER_KIT_OPTIONS } from '../schema/extensions.ts'
import { SuggestionTriggerArmingExtension } from './arming/suggestion-trigger-arming.ts'
import { WindowedLayout } from '../layout/windowed-layout.ts'
import { CodeBlockExtension } from './code-block/code-block.ts'
import { createCollaborationExtensions } from './collaboration/collaboration.ts'
import { ParagraphAbove } from './collaboration/paragraph-above.ts'
import { createIssueIdentifierAutolinkExtension } from './identifier/issue-identifier-autolink.ts'
import { LeaveFirstHeading } from './leave-first-heading.ts'
import { JoinLists } from './lists/join-lists.ts'
import { ListItemExtension, ListKeymapExtension, TaskItemExtension } from './lists/lists.ts'
import { createMentionExtension } from './mention/mention.ts'
import { FileCardExtension } from './node-views/file-card.ts'
import { ImageExtension } from './node-views/image.ts'
import { BlockMathExtension, InlineMathExtension } from './node-views/math.ts'
import { createTableExtension } from './node-views/table.ts'
import type { EditorExtensionOptions } from './options.ts'
import { createMarkdownCopyExtension } from './paste/markdown-copy.ts'
import { LongWords } from './long-words.ts'
import { createMarkdownPasteExtension } from './paste/markdown-paste.ts'
import { QuoteShortcut } from './quote/quote-shortcut.ts'
import { ReadingOrder } from './reading-order.ts'
import { RedoShortcut } from './redo-shortcut.ts'
import { ReleaseChangedBlock } from './release-changed-block.ts'
import { ReplaceLastParagraph } from './replace-last-paragraph.ts'
import { SeparateUndoSteps } from './separate-undo-steps.ts'
import { createSlashCommandExtension } from './slash/slash-command.ts'
import { createBlurShortcutExtension } from './submit/blur-shortcut.ts'
import { createSubmitShortcutExtension } from './submit/submit-shortcut.ts'
import { TabFromCaret } from './tab-from-caret.ts'
import { TypographyExtension } from './typography.ts'
import { createFileUploadExtension } from './upload/file-upload.ts'

export const EDITOR_OPTIONS = {
  injectCSS: false,
  // Pasted rich text isn't Markdown, so `__init__` must keep its underscores, for example.
  enablePasteRules: ['highlight'],
} satisfies Partial<EditorOptions>

/**
 * All extensions of an editor: the schema with its node views, followed by menus and input handling. Keys, pastes and
 * drops go to the extension with the highest priority first and, if priorities are equal, to the one later in this list.
 */
export function createEditorExtensions(options: EditorExtensionOptions = {}): Extensions {
  const { onSubmitRef, onEnterRef, resolveIssueIdentifierRef, collaboration } = options
  const submit = () => {
    onSubmitRef?.current?.()
    return Boolean(onSubmitRef?.current)
  }
  return [
    // First in the list, so that menus and the submit shortcut handle Enter before it.
    ...(collaboration ? [ParagraphAbove] : []),
    ...createMarkdownSchemaExtensions({
      starterKit: StarterKit.configure({
        ...STARTER_KIT_OPTIONS,
        dropcursor: { color: 'var(--brand)', width: 2 },
        // A shared document has its own undo history with only this user's changes.
        ...(collaboration && { undoRedo: false }),
      }),
      listKeymap: ListKeymapExtension,
      listItem: ListItemExtension,
      taskItem: TaskItemExtension,
      codeBlock: CodeBlockExtension,
      image: ImageExtension,
      table: createTableExtension(),
      blockMath: BlockMathExtension,
      inlineMath: InlineMathExtension,
      fileCard: FileCardExtension,
      mention: createMentionExtension(options),
      slashCommand: createSlashCommandExtension(options),
    }),
    createMarkdownCopyExtension(),
    SuggestionTriggerArmingExtension,
    ...(resolveIssueIdentifierRef && !options.disableMentions
      ? [createIssueIdentifierAutolinkExtension({ resolveRef: resolveIssueIdentifierRef })]
      : []),
    JoinLists,
    ReplaceLastParagraph,
    QuoteShortcut,
    RedoShortcut,
    SeparateUndoSteps,
    LeaveFirstHeading,
    ReleaseChangedBlock,
    TabFromCaret,
    TypographyExtension,
    Placeholder.configure({ placeholder: () => options.placeholder?.() ?? '' }),
    createMarkdownPasteExtension(),
    createSubmitShortcutExtension(submit, () => onEnterRef?.current),
    createBlurShortcutExtension(),
    createFileUploadExtension(options),
    LongWords,
    ReadingOrder,
    WindowedLayout,
    ...(collaboration ? createCollaborationExtensions(collaboration) : []),
  ]
}
