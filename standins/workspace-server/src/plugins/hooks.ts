import type { PluginInvocation } from '@quorvel/core/api/endpoints/plugins.ts'
import type { WorkspaceCall } from '../engine/call.ts'
import { list, readFields, text } from '../engine/fields.ts'
import { records, type Stored } from '../engine/records.ts'
import { gone } from '../engine/refusal.ts'
import { forAdmins, forMembers } from '../engine/routes.ts'
import { change, insert } from '../engine/write.ts'
import {
  callingPlugin,
  foundPlugin,
  hooksOf,
  type Installation,
  installations,
  type ManifestHook,
  news,
  showPlugin,
} from './installations.ts'

type StoredInvocation = PluginInvocation & Stored
export const invocations = records<StoredInvocation>('plugin_invocation', 'call')

/** Plugin servers are never called. The URL of a hook determines the result. */
function outcomeOf(hook: ManifestHook | undefined, trigger: unknown): { status: string; error?: string } {
  if (!hook?.url) return { status: 'refused', error: 'This server does not call the servers of plugins.' }
  if (!hook.triggers.includes(String(trigger))) return { status: 'refused', error: 'This hook is not for people.' }
  if (hook.url.includes('practice:refuse'))
    return { status: 'refused', error: 'The plugin was not granted this permission.' }
  if (hook.url.includes('practice:fail')) return { status: 'failed', error: 'The plugin’s server answered 502.' }
  return { status: 'ok' }
}

function invoke(call: WorkspaceCall) {
  const held = callingPlugin(call)
  const { hookKey = '' } = call.params
  const { trigger } = call.body
  const hook = hooksOf(call, held).find(({ key }) => key === hookKey)
  const outcome = outcomeOf(hook, trigger)
  const attempt = outcome.status === 'refused' ? 0 : 1
  if (hook)
    insert<StoredInvocation>(call, invocations, {
      parent_id: held.id,
      hook_key: hookKey,
      trigger: String(trigger),
      planned_at: null,
      attempt,
      ...outcome,
    })
  return { hook_key: hookKey, trigger, latency_ms: attempt * 120, attempts: attempt, ...outcome }
}

const toolsOf = (call: WorkspaceCall, held: Installation) =>
  hooksOf(call, held).find(({ key }) => key === call.params['hookKey'])?.tools ?? []

function approve(call: WorkspaceCall) {
  const { tools: names } = readFields({ tools: list(text(1)) }, call.body, true) as { tools: string[] }
  const held = foundPlugin(call)
  const tools = toolsOf(call, held)
  const approved = names.map((name) => [name, tools.find((tool) => tool.name === name)?.description ?? gone('tool')])
  const { hookKey = '' } = call.params
  const next = change(call, installations, held.id, {
    fields: ({ approved_tools }) => ({
      approved_tools: { ...approved_tools, [hookKey]: Object.fromEntries(approved) },
    }),
    announce: news,
  })
  return showPlugin(call, next)
}

const place = '/api/workspaces/:workspaceId/plugins/:installationId'

export const pluginHookRoutes = [
  forMembers('POST /api/plugin-bridge/v1/hooks/:hookKey', invoke),
  forMembers(`GET ${place}/invocations`, (call) =>
    invocations.list(call.store, { parentId: foundPlugin(call).id }).toReversed(),
  ),
  forMembers(`GET ${place}/mcp/:hookKey/tools`, (call) => {
    const held = foundPlugin(call)
    const approved = held.approved_tools?.[call.params['hookKey'] ?? ''] ?? {}
    return {
      tools: toolsOf(call, held).map(({ name, description }) => ({
        name,
        description,
        approved: Object.hasOwn(approved, name),
        drifted: Object.hasOwn(approved, name) && approved[name] !== description,
      })),
    }
  }),
  forAdmins(`PUT ${place}/mcp/:hookKey/tools`, approve),
]
