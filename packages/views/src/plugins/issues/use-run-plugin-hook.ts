import type { PluginHookResult } from '@quorvel/core/api/endpoints/plugins.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import {
  invokePluginHookKey,
  useInvokePluginHook,
  type PluginHookCall,
} from '@quorvel/core/plugins/plugin-mutations.ts'
import { useMutationState } from '@tanstack/react-query'
import { toast } from 'sonner'
import { pluginHookActionKey, type PluginHookAction } from './plugin-contributions.ts'

interface RunPluginHook {
  /** Resolves to undefined when the request failed. */
  run: (action: PluginHookAction, issueId: string) => Promise<PluginHookResult | undefined>
  /** Keys of the running actions, including those started from a menu that has closed. */
  running: ReadonlySet<string>
}

/** Runs a plugin's hook for an issue and shows the result in a toast. */
export function useRunPluginHook(): RunPluginHook {
  const { t } = useT('issues')
  const failureText = useFailureText()
  const { mutateAsync: invoke } = useInvokePluginHook()
  const calls = useMutationState({
    filters: { mutationKey: invokePluginHookKey, status: 'pending' },
    select: ({ state }) => state.variables as PluginHookCall | undefined,
  })
  return {
    running: new Set(calls.flatMap((call) => (call ? `${call.installationId}:${call.hookKey}` : []))),
    async run({ installation, hook }, issueId) {
      const { name } = hook
      try {
        const result = await invoke({ installationId: installation.id, hookKey: hook.key, trigger: 'manual', issueId })
        const { status, error: description } = result
        if (status === 'ok') toast.success(t(($) => $.plugins.hook_succeeded, { name }))
        else if (status === 'refused')
          toast.error(
            t(($) => $.plugins.hook_refused, { name }),
            { description },
          )
        else
          toast.error(
            t(($) => $.plugins.hook_failed, { name }),
            { description },
          )
        return result
      } catch (error) {
        toast.error(
          t(($) => $.plugins.hook_failed, { name }),
          { description: failureText(error) },
        )
        return undefined
      }
    },
  }
}

export const isRunning = (running: ReadonlySet<string>, action: PluginHookAction) =>
  running.has(pluginHookActionKey(action))
