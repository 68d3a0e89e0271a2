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
        .map((line, index) => {
          // Wrapped text is indented further than the line's start, so that it can't look like another argument.
          const indent = `min(50%, ${line.search(/\S/) + 8}ch)`
          return (
            <span key={index} className="block" style={{ paddingLeft: indent, textIndent: `calc(-1 * ${indent})` }}>
              {showCodesAndSpaces(line)}
            </span>
          )
        })}
    </pre>
  )
}

/**
 * Finds JSON's codes, such as "\n", and the space after a word. Leaves out right-to-left words, which have this space on their left, and
 * words that end in an accent, which some fonts draw above the space.
 */
const codeOrSpace = new RegExp(String.raw`((?:\\[nr])+|\\u.{4}|\\.|(?<=[\S--[${rightToLeft}\p{M}]]) )`, 'v')

/**
 * Colors codes: without a color, "C:\notes" looks like a folder although it holds a line break. Also marks the space at the end of a
 * line, because two paths look like a single one if the second starts a new line. Each space has such a mark, but the word after it
 * covers the mark if it is on the same line.
 */
const showCodesAndSpaces = (line: string) =>
  line.split(codeOrSpace).map((part, index, parts) => {
    if (part === ' ')
      return (
        <Fragment key={index}>
          <span className="-mr-[0.9ch] ml-[0.1ch] bg-foreground/15 pr-[0.8ch]" />{' '}
        </Fragment>
      )
    const isCode = index % 2 === 1 && !/^\\["\\]/.test(part)
    const followsSpace = parts[index - 1] === ' '
    return (
      <span
        key={index}
        className={cn(isCode && 'bg-foreground/15', followsSpace && '-ml-[1ch] bg-surface-sunken pl-[1ch]')}
      >
        {breakLongWords(part)}
        {/^\\[nr]/.test(part) && <br />}
      </span>
    )
  })
