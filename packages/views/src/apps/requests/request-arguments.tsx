import { prettyArgs } from '@quorvel/core/connected-apps/requests.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { rightToLeft } from '@quorvel/core/lib/direction-marks.ts'
import { separateDirections } from '@quorvel/core/lib/show-exactly.ts'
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
      {prettyArgs(value, separateDirections)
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
              {/* Repeats the arrow from the second line on. Omitted for short lines, which don't wrap, because thousands of these elements
                  would slow down the page. A line separator (U+2028) from `separateDirections` starts a second line in any case. */}
              {(line.length > 20 || line.includes('\u2028')) && (
                <span
                  className="absolute top-[1lh] bottom-0 w-[1.6ch]"
                  style={{ left: `${indent - 2}ch`, background: `${wrapArrow} 0 0 / 100% 1lh` }}
                />
              )}
              {line.split('\u2028').map((part, partNumber) => (
                <Fragment key={partNumber}>
                  {partNumber > 0 && '\n'}
                  {renderPart(part)}
                </Fragment>
              ))}
            </span>
          ))
        })}
    </pre>
  )
}

/**
 * Matches one or more escaped line breaks in a row. The first group is the break that ends a line, the second one the empty lines after
 * it. Doesn't match "\\n", which is an escaped backslash and the letter "n".
 */
const lineBreaks = /(?<!\\)((?:\\\\)*(?:\\r)?\\n)((?:(?:\\r)?\\n)*)/g
/** Matches the start of a JSON line up to where its text begins: `  "body": "` in an object, and `  "` in a list. */
const textStart = /^ *(?:"(?:[^"\\]|\\.)*": )?"/

/**
 * Splits a line of JSON after its escaped line breaks. Several empty lines share one line, such as "\n\n", so that they can't move text
 * out of sight. A text with line breaks starts below its argument's name, so that all of its lines have the same indentation.
 */
const linesOf = (jsonLine: string): string[] => {
  const broken = jsonLine.replace(lineBreaks, '$1\n$2\n')
  return (broken === jsonLine ? jsonLine : broken.replace(textStart, '$&\n')).split(/\n+/)
}

/** Marks wrapped lines. Without the arrow, wrapping would look like a line break in the text. */
const wrapArrow = `url("data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 12 16" fill="none" stroke="gray"><path d="M2 4v5h8M7.5 6.5 10 9l-2.5 2.5"/></svg>',
)}")`

/**
 * Where to split a line: at escape sequences, at hyphens with the character after them, and at the first space after a word. Doesn't split
 * after a combining accent, because some fonts draw it above the space, where the next word's background would cover it.
 */
const unclearParts = /(\\r\\n|\\u.{4}|\\.|\p{Pd}{1,9}[^\s\p{Pd}\\]|(?<=[^\s\p{M}]) )/u
const rightToLeftCharacter = new RegExp(rightToLeft, 'v')

/**
 * Renders a line of JSON, or a part of it with one reading direction, so that wrapping and escape sequences can't hide what is sent:
 * - Escape sequences have a background. Without it, "C:\notes" would look like a folder, although its "\n" is a line break. Sequences that
 *   are rare in texts are red, such as a lone "\r", which only some programs treat as a line break.
 * - Words don't wrap after a hyphen, because "north-wind.example" would look like a hyphenated "northwind.example".
 * - A space before a wrap has a gray mark. Without it, "rm old/ 2023" would look like "rm old/2023" when it wraps after "old/". The mark
 *   is always rendered, but a word after it on the same line covers it. Right-to-left text only has a mark at its end, because the next
 *   word is to the left of the space.
 */
const renderPart = (text: string) => {
  const marksSpaces = !rightToLeftCharacter.test(text)
  return text
    .split(unclearParts)
    .filter((part) => part !== '')
    .map((part, index, parts) => {
      if (part === ' ' && (marksSpaces || index === parts.length - 1))
        // The margins and padding add up to 0, so the mark doesn't change where the text wraps.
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
