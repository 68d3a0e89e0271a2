import type { RuntimeProfile } from '@quorvel/core/api/endpoints/runtimes.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'

/** An online runtime on a machine owned by the user Mira. */
export const makeRuntime = (fields: Partial<AgentRuntime> = {}): AgentRuntime => ({
  id: 'claude',
  workspace_id: 'acme',
  name: 'Claude (desk)',
  provider: 'claude',
  runtime_mode: 'local',
  status: 'online',
  daemon_id: 'desk',
  owner_id: 'mira',
  last_seen_at: new Date().toISOString(),
  ...fields,
})

export const makeProfile = (fields: Partial<RuntimeProfile> = {}): RuntimeProfile => ({
  id: 'wrapper',
  workspace_id: 'acme',
  display_name: 'Careful reviewer',
  command_name: 'wrap',
  fixed_args: ['--mode', 'two words'],
  protocol_family: 'claude',
  daemon_id: 'desk',
  enabled: true,
  created_by: 'mira',
  created_at: '2026-01-01T00:00:00Z',
  updated_at: '2026-01-01T00:00:00Z',
  ...fields,
})
