import { mcpTransportLabel } from '@quorvel/core/tool-servers/server-document.ts'
import type { ReactNode } from 'react'
import { McpTransportIcon } from '../../tool-servers/mcp-server-row.tsx'

interface ServerLineProps {
  name: string
  transport: string
  badges: ReactNode
  /** Where the server comes from. Shown in a third line. */
  source?: string | undefined
  /** Controls at the end of the row. */
  children?: ReactNode
}

/** A row for a tool server that comes from elsewhere: from the workspace or a runtime's machine. */
export const ServerLine = ({ name, transport, badges, source, children }: ServerLineProps) => (
  <div className="flex min-h-14 items-center gap-3 py-2 pr-2 pl-3.5">
    <McpTransportIcon transport={transport} />
    <div className="min-w-0 flex-1">
      <div className="flex min-w-0 items-center gap-2">
        <span className="truncate font-medium">{name}</span>
        {badges}
      </div>
      <div className="text-caption text-muted-foreground">{mcpTransportLabel(transport)}</div>
      {source && <div className="truncate font-mono text-caption text-faint-foreground">{source}</div>}
    </div>
    {children}
  </div>
)
