/*
 * Renders the steps of an agent's run, choosing a component by the type of the step. Tool calls,
 * results and thoughts are single lines that expand through `FoldRow`, while errors and texts
 * between steps are shown in full. The exported rows are memoized by comparing the content of
 * items with `isSameItem`, so an equal item in a new object doesn't rerender its row.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import { Brain, CircleAlert } from 'lucide-react'
import { memo, useMemo, type ComponentType } from 'react'
import { RichContent, type RichContentProps } from '../../rich-content/rich-content.tsx'
import type { TranscriptItem } from '../../runs/transcript/build-timeline.ts'
import { redactSecrets } from '../../runs/transcript/redact-secrets.ts'
import { readCommandInput } from '../../runs/transcript/trace-command.ts'
import { traceToolArgSummary } from '../../runs/transcript/trace-event-text.ts'
import { detailBlock, FoldRow } from './fold-row.tsx'
import { isSameItem } from './turn-timeline.ts'

/**
 * The limits count UTF-16 units, as `length` and `slice` do. Expanded thoughts have no limit.
 */
const LONGEST_RESULT_PREVIEW = 120
const LONGEST_RESULT = 4000
const LONGEST_THOUGHT_PREVIEW = 150

interface ItemProps {
  item: TranscriptItem
}

/**
 * The dots come on top of the limit. With a limit of 120, a text of 120 characters stays
 * unchanged, and one of 121 becomes 123 long.
 */
const preview = (text: string, longest: number) => (text.length > longest ? `${text.slice(0, longest)}...` : text)

/**
 * Shows the name of the tool and a summary of its input. The tooltip joins both with a dot and
 * leaves out whichever is empty.
 */
function ToolCallRow({ item: { tool = '', input } }: ItemProps) {
  const { t } = useT('agents')
  const summary = redactSecrets(
    traceToolArgSummary(input, {
      morePaths: (path, extra) => t(($) => $.transcript.patch_summary_more, { path, extra }),
    }),
  )
  // An input of `{}` counts as missing, so the row can't be expanded to an empty block.
  const hasInput = input !== undefined && Object.keys(input).length > 0
  // Input that can be read as a command is shown as the command and its parameters. Other input is
  // shown as indented JSON.
  const command = useMemo(() => readCommandInput(input), [input])
  return (
    <FoldRow
      tooltip={[tool, summary].filter(Boolean).join(' · ')}
      details={
        hasInput
          ? () => (
              <div className={cn(detailBlock, 'wrap-anywhere')}>
                {command ? (
                  <>
                    <div className="text-foreground">{redactSecrets(command.command)}</div>
                    {command.params && <div className="mt-2">{redactSecrets(command.params)}</div>}
                  </>
                ) : (
                  redactSecrets(JSON.stringify(input, null, 2))
                )}
              </div>
            )
          : undefined
      }
    >
      <span className="max-w-3/5 flex-none truncate">{tool}</span>
      <span className="min-w-0 truncate font-code text-caption text-faint-foreground">{summary}</span>
    </FoldRow>
  )
}

function ToolResultRow({ item: { tool, output = '' } }: ItemProps) {
  const { t } = useT('chat')
  // Has to stay below `useT`, because hooks must run in the same order on each render, even if the
  // output is empty at first.
  if (!output) return null
  const prefix = tool
    ? t(($) => $.message_list.tool_result_named, { tool })
    : t(($) => $.message_list.tool_result_unnamed)
  return (
    <FoldRow
      details={() => (
        <div className={cn(detailBlock, 'wrap-anywhere')}>
          {redactSecrets(output.slice(0, LONGEST_RESULT))}
          {output.length > LONGEST_RESULT && '\n... (truncated)'}
        </div>
      )}
    >
      <span className="min-w-0 truncate">
        {prefix}
        <span className="font-code text-caption text-faint-foreground">
          {redactSecrets(preview(output, LONGEST_RESULT_PREVIEW))}
        </span>
      </span>
    </FoldRow>
  )
}

/**
 * The line shows a shortened thought, and expanding it shows the whole text. A step without
 * content has no row.
 */
function ThinkingRow({ item: { content = '' } }: ItemProps) {
  if (!content) return null
  return (
    <FoldRow details={() => <div className={cn(detailBlock, 'font-sans wrap-break-word')}>{content}</div>}>
      <Brain size={14} aria-hidden className="flex-none text-faint-foreground" />
      <span className="min-w-0 truncate italic">{preview(content, LONGEST_THOUGHT_PREVIEW)}</span>
    </FoldRow>
  )
}

/**
 * The left padding of 20px equals the 14px arrow and the 6px gap of a `FoldRow`, so the icon lines
 * up with the text of the other rows.
 */
const ErrorRow = ({ item: { content } }: ItemProps) => (
  <div className="flex min-h-6.5 items-start gap-1.5 py-1 pl-5 text-label font-normal text-destructive">
    <CircleAlert size={14} aria-hidden className="mt-0.5 flex-none" />
    <span className="min-w-0 wrap-anywhere">{content}</span>
  </div>
)

const rows: Partial<Record<string, ComponentType<ItemProps>>> = {
  tool_use: ToolCallRow,
  tool_result: ToolResultRow,
  thinking: ThinkingRow,
  error: ErrorRow,
}

/** Renders one step of an agent's work. Unknown types aren't rendered. */
export const ItemRow = memo(
  function ItemRow({ item }: ItemProps) {
    // Checks for an own property, because a type such as `constructor` would otherwise find an
    // inherited function and render it as a component.
    const Row = Object.hasOwn(rows, item.type) ? rows[item.type] : undefined
    return Row ? <Row item={item} /> : null
  },
  (before, after) => isSameItem(before.item, after.item),
)

/**
 * The attachments are compared by reference. Callers have to pass the same array again, or the
 * text rerenders each time.
 */
interface MiddleTextRowProps extends ItemProps {
  attachments?: readonly FileAttachment[] | undefined
  phase: RichContentProps['phase']
}

/** Renders a text that an agent wrote between two steps. */
export const MiddleTextRow = memo(
  function MiddleTextRow({ item, attachments, phase }: MiddleTextRowProps) {
    return (
      <div className="py-1 pl-5 text-muted-foreground [&_.written-content]:text-label">
        <RichContent content={item.content ?? ''} attachments={attachments} density="compact" phase={phase} />
      </div>
    )
  },
  (before, after) =>
    before.phase === after.phase && before.attachments === after.attachments && isSameItem(before.item, after.item),
)
