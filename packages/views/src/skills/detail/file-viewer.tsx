import { cn } from '@quorvel/core/lib/cn.ts'
import { showExactly } from '@quorvel/core/lib/show-exactly.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { bodyOfMarkdown, type SkillHead } from '@quorvel/core/skills/archive/frontmatter.ts'
import { Textarea } from '@quorvel/ui/components/textarea.tsx'
import { useEffect, useEffectEvent, useRef } from 'react'
import { isMarkdownPath } from './file-paths.ts'
import { SkillText } from './skill-text.tsx'

export type FileMode = 'preview' | 'raw'

interface FileViewerProps {
  path: string
  content: string
  /** The name and description that the page shows. The preview leaves them out. */
  skill?: SkillHead
  /** How the file is displayed. Files without a preview are always "raw". */
  mode: FileMode
  readOnly?: boolean
  /** Focuses the editor with the caret after the frontmatter, and then calls `onFocusHandled`. */
  takeFocus?: boolean
  onChange?: (text: string) => void
  onFocusHandled?: () => void
}

/** Whether a file looks different in the editor: Markdown, and texts with characters that `showExactly` changes. */
export const hasPreview = (path: string, content: string): boolean =>
  isMarkdownPath(path) || showExactly(content) !== content

/** Shows or edits a file of a skill. Set `key` to the path, so that each file gets a new editor. */
export function FileViewer({ path, content, skill, mode, ...editor }: FileViewerProps) {
  if (mode === 'raw' || !hasPreview(path, content)) return <RawText path={path} content={content} {...editor} />
  return isMarkdownPath(path) ? (
    <MarkdownPreview path={path} content={content} skill={skill} />
  ) : (
    <RawText path={path} content={content} readOnly />
  )
}

const MarkdownPreview = ({ path, content, skill }: Pick<FileViewerProps, 'path' | 'content' | 'skill'>) => (
  // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- scrolled by keyboard
  <div role="region" aria-label={path} tabIndex={0} className="h-full overflow-y-auto px-6 py-5 focus-inset">
    <div className="mx-auto max-w-[68ch]">
      <SkillText content={content} name={skill?.name} description={skill?.description} />
    </div>
  </div>
)

function RawText({
  path,
  content,
  readOnly = false,
  takeFocus = false,
  onChange,
  onFocusHandled,
}: Omit<FileViewerProps, 'skill' | 'mode'>) {
  const { t } = useT('skills')
  const field = useRef<HTMLTextAreaElement>(null)
  const focus = useEffectEvent(() => {
    field.current?.focus()
    // After the frontmatter, which a text before it would break.
    const start = content.length - bodyOfMarkdown(content).length
    field.current?.setSelectionRange(start, start)
    field.current?.scrollTo(0, 0)
    onFocusHandled?.()
  })
  useEffect(() => {
    if (takeFocus) focus()
  }, [takeFocus])
  return (
    <div className="h-full p-3">
      <Textarea
        ref={field}
        value={readOnly ? showExactly(content) : content}
        readOnly={readOnly}
        spellCheck={false}
        aria-label={t(($) => $.file_viewer.raw_aria, { path })}
        placeholder={
          isMarkdownPath(path) ? t(($) => $.file_viewer.markdown_placeholder) : t(($) => $.file_viewer.raw_placeholder)
        }
        // The height is that of the pane. Automatic sizing would measure the whole text on every keystroke.
        className={cn(
          'field-sizing-fixed h-full overflow-y-auto px-3 py-2.5 font-mono text-label leading-5 font-normal',
          // Extra space, so that the save bar covers neither the last lines nor the line that is being written.
          readOnly ? 'border-transparent bg-transparent' : 'scroll-pb-20 pb-20',
        )}
        onChange={(event) => onChange?.(event.target.value)}
      />
    </div>
  )
}
