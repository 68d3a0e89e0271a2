/*
 * Keeps the draft, the error and the running state of one rename in the workspace library. `begin`
 * opens a draft, `stateOf` hands it to the matching row with its handlers, and submitting checks
 * the name before sending it. A refused name or a failed request keeps the draft open with a
 * message, while success closes it.
 */
import type { WorkspaceMcpServer } from '@quorvel/core/api/endpoints/tool-servers.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { serverNameError } from '@quorvel/core/tool-servers/server-document.ts'
import { useUpdateWorkspaceMcpServer } from '@quorvel/core/tool-servers/tool-server-data.ts'
import { useState } from 'react'
import { toast } from 'sonner'
import type { McpRenameState } from '../mcp-server-row.tsx'

/**
 * Translates the fault codes of the name check into the keys of the texts under `mcp`.
 */
const FAULTS = {
  dialog_name_required: 'rename_required',
  dialog_name_invalid: 'rename_invalid',
  dialog_name_duplicate: 'rename_duplicate',
} as const

interface Rename {
  server: WorkspaceMcpServer
  draft: string
  error: string
}

interface ServerRename {
  isRunning: boolean
  begin: (server: WorkspaceMcpServer) => void
  cancel: () => void
  /** Undefined for a server that is not being renamed. */
  stateOf: (server: WorkspaceMcpServer) => McpRenameState | undefined
}

/** State of the inline rename in the library's rows, for one server at a time. */
export function useServerRename(ws: string, names: ReadonlySet<string>): ServerRename {
  const { t } = useT('settings')
  const failureText = useFailureText()
  const update = useUpdateWorkspaceMcpServer(ws)
  const [rename, setRename] = useState<Rename>()
  const [isRunning, setRunning] = useState(false)
  // A rename that is being saved cannot be cancelled, so its result still finds the draft.
  const cancel = () => {
    if (!isRunning) setRename(undefined)
  }
  const submit = async ({ server, draft }: Rename) => {
    if (isRunning) return
    const refuse = (error: string) => setRename({ server, draft, error })
    const name = draft.trim()
    const fault = serverNameError(name, names, server.name)
    if (fault) return refuse(t(($) => $.mcp[FAULTS[fault]]))
    // An unchanged name, also one with only spaces added around it, closes the draft without a
    // request.
    if (name === server.name) return setRename(undefined)
    setRunning(true)
    try {
      await update({ serverId: server.id, name })
      toast.success(t(($) => $.mcp.renamed_toast))
      setRename(undefined)
    } catch (error) {
      const message = failureText(
        error,
        t(($) => $.mcp.rename_failed_toast),
      )
      refuse(message)
      toast.error(message)
    } finally {
      setRunning(false)
    }
  }
  return {
    isRunning,
    cancel,
    begin: (server) => !isRunning && setRename({ server, draft: server.name, error: '' }),
    stateOf: (server) =>
      rename?.server.id === server.id
        ? {
            draft: rename.draft,
            error: rename.error,
            pending: isRunning,
            // Typing clears the error, which belonged to the previous draft.
            onChange: (draft) => setRename({ ...rename, draft, error: '' }),
            onCancel: cancel,
            onSubmit: () => void submit(rename),
          }
        : undefined,
  }
}
