import type { Issue } from '@quorvel/core/types/issue.ts'

/** The copy of a row that follows the pointer during a drag. */
export const DraggedRow = ({ issue: { identifier, title } }: { issue: Issue }) => (
  <div className="flex h-9 max-w-100 items-center gap-2 rounded-board-card border border-surface-border bg-surface px-3">
    <span translate="no" className="flex-none font-mono text-caption text-faint-foreground">
      {identifier}
    </span>
    <span className="truncate text-body">{title}</span>
  </div>
)
