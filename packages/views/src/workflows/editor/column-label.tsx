import type { DraftColumn } from '@quorvel/core/issue-workflows/workflow-draft.ts'
import { useStatusLabel } from '@quorvel/core/issue-statuses/use-status-label.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { Plus } from 'lucide-react'
import { useCallback } from 'react'
import { WorkspaceStatusIcon } from '../../issues/glyphs/workspace-status-icon.tsx'

export const ColumnGlyph = ({ column, className = 'size-4' }: { column: DraftColumn; className?: string }) =>
  'status_key' in column ? (
    <WorkspaceStatusIcon status={column.status_key} className={className} />
  ) : (
    <Plus aria-hidden className={`${className} text-muted-foreground`} />
  )

/** Returns a function that names a column by its status, which may not have been created yet. */
export function useColumnLabel(): (column: DraftColumn) => string {
  const labelOf = useStatusLabel(useWorkspaceId())
  return useCallback((column) => ('status_key' in column ? labelOf(column.status_key) : column.new_name), [labelOf])
}
