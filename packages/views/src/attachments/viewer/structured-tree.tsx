/*
 * Renders parsed values as nested rows that can be opened and closed. `Children` lists the entries
 * of one container and passes each to `Node`, which prints a primitive directly or hands a
 * container to `ContainerNode`. That one renders `Children` again, one level deeper, but only
 * while it is open. Each level keeps its own state for what is open and how many entries are
 * shown.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { ChevronRight } from 'lucide-react'
import { useMemo, useState, type ReactNode } from 'react'
import {
  entriesOf,
  formatKey,
  isContainer,
  isList,
  previewOf,
  primitiveText,
  type StructuredContainer,
  type StructuredPrimitive,
  type StructuredValue,
} from './structured-data.ts'

const PAGE_SIZE = 100
/** Objects and arrays at the top level are expanded initially if they have at most this many entries. */
const AUTO_OPEN_LIMIT = 20

/** Shows the values of a structured file as a collapsible tree. Use a separate instance for each file. */
export const StructuredTree = ({ value }: { value: StructuredValue }) => (
  <div className="font-mono text-label leading-6 wrap-anywhere">
    {isContainer(value) ? (
      <Children value={value} depth={1} parentIsArray={isList(value)} />
    ) : (
      <Primitive value={value} />
    )}
  </div>
)

interface ChildrenProps {
  value: StructuredContainer
  depth: number
  parentIsArray: boolean
}

function Children({ value, depth, parentIsArray }: ChildrenProps) {
  const { t } = useT('editor')
  // Belongs to this one container and is lost when it is closed, because `ContainerNode` then
  // unmounts it.
  const [shownCount, setShownCount] = useState(PAGE_SIZE)
  const entries = useMemo(() => entriesOf(value), [value])
  // Negative if there are fewer entries than a page, which is why the button checks for more than
  // 0. With 250 entries, it goes from 150 to 50 to -50.
  const hiddenCount = entries.length - shownCount
  return (
    <div className={cn(depth > 1 && 'ml-1.75 border-l border-border pl-4')}>
      {entries.slice(0, shownCount).map(([key, item]) => (
        <Node key={key} name={key} value={item} depth={depth} parentIsArray={parentIsArray} />
      ))}
      {hiddenCount > 0 && (
        <Button variant="link" size="xs" className="font-sans" onClick={() => setShownCount(shownCount + PAGE_SIZE)}>
          {t(($) => $.attachment.tree_show_more, { count: hiddenCount })}
        </Button>
      )}
    </div>
  )
}

interface NodeProps {
  name: string
  value: StructuredValue
  depth: number
  parentIsArray: boolean
}

const colon = <span className="text-muted-foreground">: </span>

function Node({ name, value, depth, parentIsArray }: NodeProps) {
  // Array indexes are muted and printed as they are. Keys go through `formatKey`, which quotes
  // unusual ones.
  const label = parentIsArray ? (
    <span className="text-muted-foreground">{name}</span>
  ) : (
    <span className="hljs-attr">{formatKey(name)}</span>
  )
  if (!isContainer(value))
    return (
      <div className="pl-5">
        {label}
        {colon}
        <Primitive value={value} />
      </div>
    )
  // Only direct entries of a top-level object can start open. Items of a top-level array start
  // closed even if they are small, and so does everything deeper.
  const isSmall = depth === 1 && !parentIsArray && entriesOf(value).length <= AUTO_OPEN_LIMIT
  return <ContainerNode label={label} value={value} depth={depth} defaultOpen={isSmall} />
}

interface ContainerNodeProps {
  label: ReactNode
  value: StructuredContainer
  depth: number
  defaultOpen: boolean
}

function ContainerNode({ label, value, depth, defaultOpen }: ContainerNodeProps) {
  const { t } = useT('editor')
  // `defaultOpen` only counts when the row is first mounted. A new value in the same place keeps
  // the old open state, so each file needs its own tree.
  const [isOpen, setOpen] = useState(defaultOpen)
  const count = entriesOf(value).length
  // An empty container has nothing to open, so it is a plain row, indented like a primitive.
  if (count === 0)
    return (
      <div className="pl-5">
        {label}
        <span className="text-muted-foreground">{isList(value) ? ': []' : ': {}'}</span>
      </div>
    )
  // The entries of a closed container aren't rendered at all, which keeps large files cheap to
  // show. The button displays the preview while closed and the number of entries while open.
  return (
    <>
      <button
        type="button"
        aria-expanded={isOpen}
        className="flex w-full items-center gap-1 rounded-xs text-left hover:bg-accent"
        onClick={() => setOpen(!isOpen)}
      >
        <ChevronRight
          size={16}
          className={cn(
            'flex-none text-muted-foreground transition-transform duration-150 motion-reduce:transition-none',
            isOpen && 'rotate-90',
          )}
        />
        <span className="flex-none">
          {label}
          {colon}
        </span>
        <span className="min-w-0 truncate text-muted-foreground">
          {isOpen
            ? isList(value)
              ? t(($) => $.attachment.tree_items, { count })
              : t(($) => $.attachment.tree_keys, { count })
            : previewOf(value)}
        </span>
      </button>
      {isOpen && <Children value={value} depth={depth + 1} parentIsArray={isList(value)} />}
    </>
  )
}

/**
 * The last case covers true, false and null.
 */
const colourOf = (value: StructuredPrimitive) =>
  typeof value === 'string'
    ? 'hljs-string'
    : typeof value === 'number' || typeof value === 'bigint'
      ? 'hljs-number'
      : 'hljs-literal'

const Primitive = ({ value }: { value: StructuredPrimitive }) => (
  <span className={colourOf(value)}>{primitiveText(value)}</span>
)
