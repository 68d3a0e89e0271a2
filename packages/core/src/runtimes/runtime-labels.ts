import type { AgentRuntime } from '../types/runtime.ts'

/** Daemons call a runtime "Program (host)". The name that a person gave the machine says more than its host name. */
export function runtimeDisplayLabel({ name, custom_name }: Pick<AgentRuntime, 'name' | 'custom_name'>): string {
  const machine = custom_name?.trim()
  if (!machine) return name
  const program = name.replace(/\s*\([^()]*\)$/, '')
  return program ? `${program} (${machine})` : machine
}
