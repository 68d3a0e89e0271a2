import { useReadAgent } from '@quorvel/core/agents/agent-list.ts'
import { mergeEdit } from '@quorvel/core/drafts/merge-edit.ts'
import { isSameValue } from '@quorvel/core/lib/is-same-value.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import {
  listManagedMcpServers,
  removeManagedMcpServer,
  upsertManagedMcpServer,
  type JsonObject,
  type ManagedMcpServer,
} from '@quorvel/core/tool-servers/server-document.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Lock, Plus } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { ObjectSectionCard, ObjectSectionEmpty } from '../../layout/object-page/object-section.tsx'
import { Confirm } from '../../modals/confirm.tsx'
import { useFailureToast } from '../../platform/use-failure-toast.ts'
import { McpServerDialog } from '../../tool-servers/mcp-server-dialog.tsx'
import { McpServerRow } from '../../tool-servers/mcp-server-row.tsx'
import { useServerRename } from '../../tool-servers/use-server-rename.ts'
import { CapabilitySection, RuntimeNotice } from './capability-section.tsx'

interface OwnServersProps {
  agent: Agent
  servers: readonly ManagedMcpServer[]
  names: ReadonlySet<string>
  canEdit: boolean
  onSave: (changes: Partial<Agent>) => Promise<unknown>
}

/** The tool servers that are part of the agent's own settings. */
export function OwnServers({ agent, servers, names, canEdit, onSave }: OwnServersProps) {
  const { t } = useT('agents')
  const showFailure = useFailureToast()
  const readAgent = useReadAgent(agent)
  const [isDialogOpen, setDialogOpen] = useState(false)
  const [edited, setEdited] = useState<ManagedMcpServer | null>(null)
  const isRedacted = agent.mcp_config_redacted === true
  const [deleting, setDeleting] = useState<ManagedMcpServer | null>(null)

  const saveDocument = async (change: (saved: Agent['mcp_config']) => Agent['mcp_config']) => {
    const { mcp_config: saved, mcp_config_redacted: isHidden } = await readAgent()
    // Saving would delete the hidden servers. Without a message, the callers show their general error.
    if (isHidden) throw new Error('')
    await onSave({ mcp_config: change(saved) })
  }
  const saveServer = (previous: ManagedMcpServer | null, name: string, entry: JsonObject) =>
    saveDocument((saved) => {
      const all = listManagedMcpServers(saved)
      const current = all.find((held) => held.container === previous?.container && held.name === previous.name)
      // The same server is already there if the response to the first attempt was lost.
      if (all.some((held) => held !== current && held.name === name && !isSameValue(held.config, entry)))
        throw new Error(t(($) => $.tab_body.mcp_config.dialog_name_duplicate))
      const merged = previous && current ? mergeEdit(previous.config, entry, current.config) : entry
      return upsertManagedMcpServer(saved, previous, name, merged)
    })

  const renameFailed = t(($) => $.tab_body.mcp_config.rename_failed_toast)
  const rename = useServerRename<ManagedMcpServer>({
    names,
    idOf: ({ container, name }) => `${container} ${name}`,
    texts: {
      errors: {
        dialog_name_required: t(($) => $.tab_body.mcp_config.dialog_name_required),
        dialog_name_invalid: t(($) => $.tab_body.mcp_config.dialog_name_invalid),
        dialog_name_duplicate: t(($) => $.tab_body.mcp_config.dialog_name_duplicate),
      },
      renamed: t(($) => $.tab_body.mcp_config.renamed_toast),
      failed: renameFailed,
    },
    async save({ container, name: oldName }, name) {
      // Somebody else may have removed the server since the user started to rename it.
      const current = servers.find((held) => held.container === container && held.name === oldName)
      if (!current) throw new Error(renameFailed)
      await saveServer(current, name, current.config)
    },
  })
  const openDialog = (server: ManagedMcpServer | null) => {
    rename.cancel()
    setEdited(server)
    setDialogOpen(true)
  }
  const handleSaveServer = async (name: string, entry: JsonObject) => {
    try {
      await saveServer(edited, name, entry)
    } catch (error) {
      showFailure(
        error,
        t(($) => $.tab_body.mcp_config.save_failed_toast),
      )
      throw error
    }
    toast.success(edited ? t(($) => $.tab_body.mcp_config.updated_toast) : t(($) => $.tab_body.mcp_config.added_toast))
  }

  const labels = {
    rename: t(($) => $.tab_body.mcp_config.rename_action),
    renameAria: t(($) => $.tab_body.mcp_config.rename_server),
    renameSave: t(($) => $.tab_body.mcp_config.rename_save),
    renameCancel: t(($) => $.tab_body.mcp_config.rename_cancel),
    configure: t(($) => $.tab_body.mcp_config.edit_config),
    configureAria: t(($) => $.tab_body.mcp_config.edit_config),
    remove: t(($) => $.tab_body.mcp_config.delete_action_short),
    removeAria: t(($) => $.tab_body.mcp_config.delete_aria),
  }
  return (
    <CapabilitySection
      title={t(($) => $.tab_body.mcp_config.managed_title)}
      action={
        !isRedacted &&
        canEdit && (
          <Button variant="outline" size="sm" disabled={rename.isRunning} onClick={() => openDialog(null)}>
            <Plus />
            {t(($) => $.tab_body.mcp_config.add_action)}
          </Button>
        )
      }
    >
      {isRedacted ? (
        <ObjectSectionEmpty
          icon={Lock}
          title={t(($) => $.tab_body.mcp_config.redacted_title)}
          description={t(($) => $.tab_body.mcp_config.redacted_hint)}
        />
      ) : servers.length === 0 ? (
        <RuntimeNotice text={t(($) => $.tab_body.mcp_config.managed_empty)} />
      ) : (
        <ObjectSectionCard>
          {servers.map((server) => (
            <McpServerRow
              key={`${server.container} ${server.name}`}
              name={server.name}
              transport={server.transport}
              status={
                !server.enabled && (
                  <Badge variant="secondary">{t(($) => $.tab_body.mcp_config.agent_disabled_badge)}</Badge>
                )
              }
              canManage={canEdit}
              actionsDisabled={rename.isRunning}
              rename={rename.stateOf(server)}
              labels={labels}
              onRenameStart={() => rename.begin(server)}
              onConfigure={() => openDialog(server)}
              onRemove={() => {
                rename.cancel()
                setDeleting(server)
              }}
            />
          ))}
        </ObjectSectionCard>
      )}
      {!isRedacted && (
        <McpServerDialog
          open={isDialogOpen}
          onOpenChange={setDialogOpen}
          server={edited}
          existingNames={names}
          hideNameWhenEditing
          onSave={handleSaveServer}
        />
      )}
      <Confirm
        open={deleting !== null}
        onOpenChange={() => setDeleting(null)}
        title={t(($) => $.tab_body.mcp_config.delete_dialog_title)}
        description={t(($) => $.tab_body.mcp_config.delete_dialog_description, { name: deleting?.name ?? '' })}
        cancelLabel={t(($) => $.tab_body.mcp_config.dialog_cancel)}
        confirmLabel={t(($) => $.tab_body.mcp_config.delete_action)}
        destructive
        failure={t(($) => $.tab_body.mcp_config.delete_failed_toast)}
        onConfirm={async () => {
          if (!deleting) return
          await saveDocument((saved) => removeManagedMcpServer(saved, deleting))
          toast.success(t(($) => $.tab_body.mcp_config.deleted_toast))
        }}
      />
    </CapabilitySection>
  )
}
