import type { AgentRuntime } from '../types/runtime.ts'

type Named = Pick<AgentRuntime, 'name' | 'custom_name'>

/** Daemons name runtimes "Program (host)". The host name may contain parentheses too. */
export function splitRuntimeName(name: string): { program: string; machine?: string } {
  const trimmed = name.trim()
  if (!trimmed.endsWith(')')) return { program: trimmed }
  let depth = 0
  for (let at = trimmed.length - 1; at >= 0; at -= 1) {
    if (trimmed[at] === ')') depth += 1
    else if (trimmed[at] === '(') depth -= 1
    if (depth > 0) continue
    const machine = trimmed.slice(at + 1, -1).trim()
    return { program: trimmed.slice(0, at).trim(), ...(machine && { machine }) }
  }
  return { program: trimmed }
}

/** Label for a runtime shown outside its machine's list. A custom machine name replaces the host name. */
export function runtimeDisplayLabel({ name, custom_name }: Named): string {
  const machine = custom_name?.trim()
  if (!machine) return name
  const { program } = splitRuntimeName(name)
  return program ? `${program} (${machine})` : machine
}

/** The runtime's name without its machine. */
export const runtimeDisplayName = ({ name }: Pick<AgentRuntime, 'name'>): string =>
  splitRuntimeName(name).program || name

/**
 * Label for a runtime listed under its machine. Drops the machine name in parentheses, but keeps other text such as
 * "(beta)".
 */
export function runtimeRowLabel(runtime: Named & Pick<AgentRuntime, 'provider'>, machineTitle: string): string {
  const { program, machine } = splitRuntimeName(runtime.name)
  const isMachineKnown = !machine || !machineTitle || runtime.custom_name?.trim() || machine === machineTitle.trim()
  return (isMachineKnown ? program : runtime.name) || runtime.provider || runtime.name
}
