import { useMemo, useState } from 'react'
import { WindowedStack } from '../../windowing/windowed-stack.tsx'

const LINE_HEIGHT = 20
const LETTERS_A_LINE = 56

/**
 * A list of errors in a theme. Only the visible ones are rendered, because a style sheet can have a hundred thousand.
 */
export function ThemeProblems({ errors }: { errors: readonly string[] }) {
  const [heights] = useState(() => new Map<string, number>())
  const keys = useMemo(() => errors.map((error, index) => `${index} ${error}`), [errors])
  return (
    <div
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- scrolls by keyboard
      tabIndex={0}
      role="list"
      data-tab-scroll-root=""
      className="max-h-60 overflow-y-auto rounded-input border border-border bg-surface-sunken py-1.5 font-mono text-caption [overflow-anchor:none]"
    >
      <WindowedStack
        keys={keys}
        heights={heights}
        estimate={(index) => LINE_HEIGHT * Math.ceil(errors[index]!.length / LETTERS_A_LINE)}
        margin={200}
      >
        {(index) => (
          <div role="listitem" className="flex gap-2 px-3 py-0.5">
            <span aria-hidden>•</span>
            <span className="min-w-0 flex-1 wrap-anywhere">{errors[index]}</span>
          </div>
        )}
      </WindowedStack>
    </div>
  )
}
