import { prettyArgs } from '@quorvel/core/connected-apps/requests.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { rightToLeft } from '@quorvel/core/lib/direction-marks.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { breakLongWords } from '@quorvel/ui/lib/long-word.tsx'
import { Fragment } from 'react'

/**
 * What an agent's request would send, as JSON. Has its full height without inner scrolling, so that nobody reaches the buttons below
 * without having scrolled past all of the content.
 */
export function RequestArguments({ value }: { value: Record<string, unknown> | undefined }) {
  const { t } = useT('settings')
  return (
    <pre
      aria-label={t(($) => $.connected_apps.request.arguments)}
      className="mt-2 rounded-sm wrap-anywhere whitespace-pre-wrap bg-surface-sunken px-3 py-2 font-mono text-caption"
    >
      {prettyArgs(value)
        .split('\n')
        .map((argument, key) => {
          // Wrapped text is indented further than the argument's start, so that it can't look like another argument.
          const indent = `min(50%, ${argument.search(/\S/) + 8}ch)`
          return linesOf(argument).map((line, index) => (
            <span
              key={`${key} ${index}`}
              className="relative block"
              style={{ paddingLeft: indent, textIndent: index === 0 ? `calc(-1 * ${indent})` : 0 }}
            >
              <span
                className="absolute top-[1lh] bottom-0 w-[1.6ch] bg-muted-foreground"
                style={{ left: `calc(${indent} - 2ch)`, mask: `${wrapArrow} 0 0 / 100% 1lh` }}
              />
              {showUnmistakably(line)}
            </span>
          ))
        })}
    </pre>
  )
}

/** The codes for one or more line breaks. A text's own backslash is written as two, so "\\n" isn't a line break. */
const lineBreaks = /(?<!\\)(?:\\\\)*(?:\\[nr])+/g
/** The name of an argument, if it has one, and the quotation mark before its text. */
const textStart = /^ *(?:"(?:[^"\\]|\\.)*": )?"/

/** Splits an argument after each line break. Then its text starts below its name, so that all of its lines have the same indentation. */
const linesOf = (argument: string): string[] => {
  const isLong = argument.search(lineBreaks) >= 0
  return (isLong ? argument.replace(textStart, '$&\n').replace(lineBreaks, '$&\n') : argument).split('\n')
}

/** Stands before each line that only continues the one above. Otherwise it would look as if it followed a line break. */
const wrapArrow = `url("data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 12 16" fill="none" stroke="#000"><path d="M2 4v5h8M7.5 6.5 10 9l-2.5 2.5"/></svg>',
)}")`

/**
 * JSON's codes, such as "\n", hyphens with the character after them, and the space after a word. Leaves out spaces after an accent, which
 * some fonts draw above the space.
 */
const unclearParts = /(\\u.{4}|\\.|\p{Pd}{1,9}[^\s\p{Pd}\\]|(?<=[^\s\p{M}]) )/u
const hasRightToLeft = new RegExp(rightToLeft, 'v')

/**
 * Returns a line whose characters can't be mistaken for others:
 * - Codes have a color. Without it, "C:\notes" looks like a folder although it holds a line break.
 * - No line ends in a hyphen, because "north-wind.example" would look like a hyphenated "northwind.example".
 * - A mark shows the space at the end of a line, because two paths look like one if the second starts a new line. Each space has this
 *   mark, but the word after it covers the mark if it is on the same line. This needs words in the order in which they are written, so
 *   texts with right-to-left words have no marks.
 */
const showUnmistakably = (line: string) => {
  const hasMarks = !hasRightToLeft.test(line)
  return line
    .split(unclearParts)
    .filter((part) => part !== '')
    .map((part, index, parts) =>
      part === ' ' && hasMarks ? (
        <Fragment key={index}>
          <span className="-mr-[0.9ch] ml-[0.1ch] bg-foreground/15 pr-[0.8ch]" />{' '}
        </Fragment>
      ) : (
        <span
          key={index}
          className={cn(
            /^\\[^"\\]/.test(part) && 'bg-foreground/15',
            /^\p{Pd}+[^\p{Pd}]$/u.test(part) && 'whitespace-nowrap',
            parts[index - 1] === ' ' && hasMarks && '-ml-[1ch] bg-surface-sunken pl-[1ch]',
          )}
        >
          {breakLongWords(part)}
        </span>
      ),
    )
}
