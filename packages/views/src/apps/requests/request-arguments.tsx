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
        .map((jsonLine, lineNumber) => {
          // Wrapped text is indented further than the argument's start, so that it can't look like another argument.
          const indent = Math.min(jsonLine.search(/\S/) + 8, 20)
          return linesOf(jsonLine).map((line, index) => (
            <span
              key={`${lineNumber} ${index}`}
              className="relative block"
              style={{ paddingLeft: `${indent}ch`, textIndent: index === 0 ? `-${indent}ch` : 0 }}
            >
              {/* A short line can't wrap. */}
              {line.length > 20 && (
                <span
                  className="absolute top-[1lh] bottom-0 w-[1.6ch]"
                  style={{ left: `${indent - 2}ch`, background: `${wrapArrow} 0 0 / 100% 1lh` }}
                />
              )}
              {showUnmistakably(line)}
            </span>
          ))
        })}
    </pre>
  )
}

/** One or more escaped line breaks, such as "\n\n". In "\\n", the backslash itself is escaped, so it isn't one. */
const lineBreaks = /(?<!\\)(?:\\\\)*(?:(?:\\r)?\\n)+/g
/** The name of an argument, if it has one, and the quotation mark before its text. */
const textStart = /^ *(?:"(?:[^"\\]|\\.)*": )?"/

/**
 * Starts a new line after each line break in a text. Such a text begins below its name, so that all of its lines have the same
 * indentation.
 */
const linesOf = (jsonLine: string): string[] => {
  const broken = jsonLine.replace(lineBreaks, '$&\n')
  return (broken === jsonLine ? jsonLine : broken.replace(textStart, '$&\n')).split('\n')
}

/** An arrow before each wrapped line. Without it, wrapping would look like a line break in the text. */
const wrapArrow = `url("data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 12 16" fill="none" stroke="gray"><path d="M2 4v5h8M7.5 6.5 10 9l-2.5 2.5"/></svg>',
)}")`

/**
 * Escape sequences, hyphens with the character after them, and the first space after a word. A space after a combining accent stays with
 * its word, because some fonts draw the accent above the space.
 */
const unclearParts = /(\\r\\n|\\u.{4}|\\.|\p{Pd}{1,9}[^\s\p{Pd}\\]|(?<=[^\s\p{M}]) )/u
const hasRightToLeft = new RegExp(rightToLeft, 'v')

/**
 * Returns a line whose characters can't be mistaken for others:
 * - Escape sequences have a background. Without it, "C:\notes" looks like a folder although it contains a line break. It is red if texts
 *   rarely contain the character. For example, a lone "\r" starts a new line in some programs and not in others.
 * - No line ends in a hyphen, because "north-wind.example" would look like a hyphenated "northwind.example".
 * - A space at the end of a line has a mark. Without it, "rm old/ 2023" looks like "rm old/2023" when it wraps after "old/". Every single
 *   space has the mark, and the next word covers it if it is on the same line. In right-to-left text, the next word isn't to the right of
 *   the space, so lines with such text have no marks.
 */
const showUnmistakably = (line: string) => {
  const marksSpaces = !hasRightToLeft.test(line)
  return line
    .split(unclearParts)
    .filter((part) => part !== '')
    .map((part, index, parts) => {
      if (part === ' ' && marksSpaces)
        return (
          <Fragment key={index}>
            <span className="-mr-[0.9ch] ml-[0.1ch] bg-foreground/15 pr-[0.8ch]" />{' '}
          </Fragment>
        )
      const isEscape = /^\\[a-z]/.test(part)
      const coversMark = marksSpaces && parts[index - 1] === ' ' && !isEscape && !part.startsWith(' ')
      return (
        <span
          key={index}
          className={cn(
            isEscape && (/^\\(?:n|t|r\\n)/.test(part) ? 'bg-foreground/15' : 'bg-destructive/15 text-destructive'),
            /^\p{Pd}+[^\p{Pd}]$/u.test(part) && 'whitespace-nowrap',
            coversMark && '-ml-[1ch] bg-surface-sunken pl-[1ch]',
          )}
        >
          {breakLongWords(part)}
        </span>
      )
    })
}
