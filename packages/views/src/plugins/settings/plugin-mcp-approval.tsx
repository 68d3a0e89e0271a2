/*
 * Lets a manager tick the tools of one hook's server and saves the ticked names as the approved
 * set. The query supplies the tools, their approved names seed a draft, and the checkboxes edit
 * that draft until it is saved. Saving first fetches the list again, merges the edits into the
 * approvals found there, and sends the result. The body shows a placeholder, an error, an empty
 * text or the list, depending on the state of the query.
 */
import type { PluginHook, PluginMCPTool } from '@quorvel/core/api/endpoints/plugins.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { mergeSet } from '@quorvel/core/drafts/merge-edit.ts'
import { useMergedDraft } from '@quorvel/core/drafts/use-merged-draft.ts'
import { toggled } from '@quorvel/core/lib/toggled.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useApprovePluginMCPTools } from '@quorvel/core/plugins/plugin-mutations.ts'
import { pluginMCPToolsOptions } from '@quorvel/core/plugins/plugin-queries.ts'
import { Alert, AlertDescription, AlertTitle } from '@quorvel/ui/components/alert.tsx'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Checkbox } from '@quorvel/ui/components/checkbox.tsx'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { toast } from 'sonner'
import { useReportedChange } from '../../platform/use-reported-change.ts'

interface PluginMCPApprovalProps {
  wsId: string
  installationId: string
  hook: PluginHook
  canManage: boolean
}

/**
 * A constant outside the component, so the fallback for absent data is the same array on each
 * render.
 */
const noTools: PluginMCPTool[] = []
const approvedNames = (tools: readonly PluginMCPTool[]) =>
  tools.filter(({ approved }) => approved).map(({ name }) => name)

/** Which tools of a plugin's own tool server agents may use. The server can offer others at any time, so each one is approved by name. */
export function PluginMCPApproval({ wsId, installationId, hook, canManage }: PluginMCPApprovalProps) {
  const { t } = useT('settings')
  const failureText = useFailureText()
  const report = useReportedChange()
  const client = useQueryClient()
  // Shared by the query here and the fetch in `handleSave`, so both work on the same cache entry
  // and the fresh list also reaches the checkboxes.
  const options = pluginMCPToolsOptions(wsId, installationId, hook.key)
  const { data: tools = noTools, isPending, error } = useQuery(options)
  const { mutateAsync: approve } = useApprovePluginMCPTools(wsId, installationId, hook.key)
  // The draft holds names, not tools, and is merged as a set. If the server had "delete" approved,
  // the user ticks "read" and somebody else withdraws "delete" meanwhile, the save sends just
  // "read".
  const { draft: selection, isSaving, edit, save } = useMergedDraft(approvedNames(tools), mergeSet)
  // The boxes are locked during a save too, so the selection can't be changed while it is being
  // merged and sent.
  const isDisabled = !canManage || isSaving

  // `save` gets two functions: one that sends the merged names, and one that reads the current
  // approvals to merge with. Both run inside `report`, so a failure of either one is handled in
  // the same place.
  const handleSave = async () => {
    const isDone = await report(
      // Always asks the server, because no event tells when somebody else has given or withdrawn an approval.
      () => save(approve, async () => approvedNames(await client.fetchQuery({ ...options, staleTime: 0 }))),
      t(($) => $.plugins.action_failed),
    )
    // Runs only after the approvals were fetched, merged and accepted, so a failed save shows no
    // success message.
    if (isDone) toast.success(t(($) => $.plugins.mcp.approved))
  }
  // Called as a plain function instead of being rendered as a component. A component defined in
  // here would be a new type on each render, and React would mount its checkboxes anew every time.
  const list = () => {
    if (isPending)
      return (
        <div role="status" aria-label={t(($) => $.plugins.mcp.loading)}>
          <Skeleton className="h-5 w-56" />
        </div>
      )
    if (error)
      return (
        <Alert variant="destructive">
          <AlertTitle>{t(($) => $.plugins.mcp.unreachable)}</AlertTitle>
          <AlertDescription>{failureText(error)}</AlertDescription>
        </Alert>
      )
    // Must come after the checks for pending and error, because the tools are an empty list in
    // those cases too when nothing has been loaded.
    if (tools.length === 0) return <p className="text-muted-foreground">{t(($) => $.plugins.mcp.empty)}</p>
    return (
      <>
        <ul className="flex flex-col gap-2">
          {tools.map(({ name, description, drifted }) => (
            <li key={name}>
              <label className="flex items-start gap-2.5">
                <Checkbox
                  className="mt-0.5"
                  checked={selection.includes(name)}
                  disabled={isDisabled}
                  onCheckedChange={() => edit((before) => toggled(before, name))}
                />
                <span className="min-w-0 flex-1">
                  <span className="flex items-center gap-2">
                    <span className="truncate font-mono text-caption">{name}</span>
                    {drifted && <Badge variant="destructive">{t(($) => $.plugins.mcp.drifted)}</Badge>}
                  </span>
                  {description && <span className="block text-caption text-muted-foreground">{description}</span>}
                </span>
              </label>
            </li>
          ))}
        </ul>
        <Button variant="outline" size="sm" disabled={!canManage} loading={isSaving} onClick={() => void handleSave()}>
          {t(($) => $.plugins.mcp.save)}
        </Button>
      </>
    )
  }
  return (
    <div className="flex flex-col items-start gap-2.5 text-label font-normal">
      <div>
        <div className="flex items-center gap-2 font-medium">
          {hook.name}
          <Badge variant="outline">{t(($) => $.plugins.mcp.badge)}</Badge>
        </div>
        <p className="text-caption text-pretty text-muted-foreground">{t(($) => $.plugins.mcp.description)}</p>
      </div>
      {list()}
    </div>
  )
}
