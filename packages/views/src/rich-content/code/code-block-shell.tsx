import { withoutDirectionMarks } from '@quorvel/core/lib/direction-marks.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { CopyCheckIcon } from '@quorvel/ui/components/copy-check-icon.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { useCopyFeedback } from '@quorvel/ui/hooks/use-copy-feedback.ts'
import type { ReactNode } from 'react'

interface CodeBlockShellProps {
  language?: string | undefined
  /** The text for the copy button. */
  code: string
  /** The highlighted code. */
  children: ReactNode
}

/** A code block with its language and a copy button, which are visible on hover and focus. */
export function CodeBlockShell({ language, code, children }: CodeBlockShellProps) {
  const { t } = useT('editor')
  const { copied, copy } = useCopyFeedback()
  return (
    <div className="group/code relative">
      {/* Hidden while text is being selected, because it covers the end of the first line. */}
      <div className="absolute top-1.5 right-1.5 z-1 flex items-center gap-1.5 rounded-button-sm bg-(--code-block-background,var(--surface-sunken)) pl-2 opacity-0 transition-opacity duration-150 select-none group-focus-within/code:opacity-100 group-hover/code:opacity-100 in-active:not-active:invisible [@media(hover:none)]:opacity-100">
        {language && <span className="text-caption text-muted-foreground">{language}</span>}
        <IconButton
          label={t(($) => $.code_block.copy_code)}
          size="icon-xs"
          onClick={() => {
            // `showExactly` puts direction marks around right-to-left words, which are only for display.
            if (code) void copy(withoutDirectionMarks(code))
          }}
        >
          <CopyCheckIcon copied={copied} />
        </IconButton>
      </div>
      {children}
    </div>
  )
}
