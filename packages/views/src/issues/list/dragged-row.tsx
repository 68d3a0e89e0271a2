import type { Issue } from '@quorvel/core/types/issue.ts'

/** The element that follows the pointer while a row is dragged. */
export const DraggedRow = ({ issue: { identifier, title } }: { issue: Issue }) => (
  <div className="flex h-9 max-w-100 items-center gap-2 rounded-board-card border border-surface-border bg-surface px-3">
    <span translate="no" className="flex-none font-mono text-caption text-faint-foreground">
      {identifier}
    </span>
    <span className="truncate text-body">{title}</span>
  </div>
)
