/** Groups entries by agent and keeps their order. */
export function byAgent<Entry extends { agent_id: string }>(entries: readonly Entry[]): Map<string, Entry[]> {
  const groups = new Map<string, Entry[]>()
  for (const entry of entries) {
    const group = groups.get(entry.agent_id)
    if (group) group.push(entry)
    else groups.set(entry.agent_id, [entry])
  }
  return groups
}
