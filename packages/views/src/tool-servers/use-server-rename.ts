/*
 * Runs an inline rename for any kind of server list, with the identity, texts and request supplied
 * by the caller. One draft is held at a time: `begin` fills it, `stateOf` exposes it to its row,
 * and submitting validates, saves and then closes it. Failures keep the draft, so the user can
 * correct it or try again.
 */
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { serverNameError, type ServerNameError } from '@quorvel/core/tool-servers/server-document.ts'
import { useState } from 'react'
import { toast } from 'sonner'
import type { McpRenameState } from './mcp-server-row.tsx'

interface ServerRenameOptions<Server> {
  /** The names of all listed servers. */
  names: ReadonlySet<string>
  /**
   * Ties the draft to its row across renders, in which the server objects may be replaced.
   */
  idOf: (server: Server) => string
  texts: { errors: Readonly<Record<ServerNameError, string>>; renamed: string; failed: string }
  save: (server: Server, name: string) => Promise<unknown>
}

interface ServerRename<Server> {
  isRunning: boolean
  begin: (server: Server) => void
  cancel: () => void
  /** Undefined for a server that is not being renamed. */
  stateOf: (server: Server) => McpRenameState | undefined
}

/** State of the inline rename in a list of tool servers, for one server at a time. */
export function useServerRename<Server extends { name: string }>({
  names,
  idOf,
  texts,
  save,
}: ServerRenameOptions<Server>): ServerRename<Server> {
  const failureText = useFailureText()
  const [rename, setRename] = useState<{ server: Server; draft: string; error: string }>()
  const [isRunning, setRunning] = useState(false)
  const cancel = () => {
    if (!isRunning) setRename(undefined)
  }
  const submit = async (server: Server, draft: string) => {
    // Ignores a second Enter while the first request is still running.
    if (isRunning) return
    const refuse = (error: string) => setRename({ server, draft, error })
    const name = draft.trim()
    const nameError = serverNameError(name, names, server.name)
    if (nameError) return refuse(texts.errors[nameError])
    if (name === server.name) return setRename(undefined)
    setRunning(true)
    try {
      await save(server, name)
      toast.success(texts.renamed)
      setRename(undefined)
    } catch (error) {
      const message = failureText(error, texts.failed)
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
    stateOf(server) {
      if (!rename) return undefined
      // If ids are derived from names, changing "wiki" to "handbook" also changes the id. The row
      // called "handbook" then matches through the draft for as long as the save runs.
      const { server: renamed, draft, error } = rename
      // An optimistic update can show the new name already while it is being saved.
      if (idOf(server) !== idOf(renamed) && !(isRunning && server.name === draft.trim())) return undefined
      return {
        draft,
        error,
        pending: isRunning,
        onChange: (next) => setRename({ server: renamed, draft: next, error: '' }),
        onCancel: cancel,
        onSubmit: () => void submit(renamed, draft),
      }
    },
  }
}
