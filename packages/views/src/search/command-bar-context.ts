import type { Issue } from '@quorvel/core/types/issue.ts'
import { useEffect, useState } from 'react'
import { create } from 'zustand'

/** What a page is about, for the commands that act on it. */
// placeholder: projects, agents, autopilots, the inbox and chats, and the visits that are remembered of some of them
export type CommandBarContext =
  /** With `cursor` it only stands under the keyboard cursor, and whatever is open or selected comes first. */
  | { kind: 'issue'; issue: Issue; cursor?: boolean; onDeletedFallbackPath?: string }
  | { kind: 'issues'; issues: readonly Issue[]; clearSelection: () => void }

interface Registration {
  token: symbol
  context: CommandBarContext
}

interface CommandBarContextState {
  /** The newest first. */
  entries: readonly Registration[]
  register: (token: symbol, context: CommandBarContext) => void
  unregister: (token: symbol) => void
}

const without = (entries: readonly Registration[], token: symbol) => entries.filter((entry) => entry.token !== token)

export const useCommandBarContextStore = create<CommandBarContextState>((set) => ({
  entries: [],
  register: (token, context) =>
    set(({ entries }) => ({
      entries: entries.some((entry) => entry.token === token)
        ? entries.map((entry) => (entry.token === token ? { token, context } : entry))
        : [{ token, context }, ...entries],
    })),
  unregister: (token) => set(({ entries }) => ({ entries: without(entries, token) })),
}))

/** Tells the command bar what the caller shows. Pass the same object for as long as it means the same, and null while there is nothing. */
export function useRegisterCommandBarContext(context: CommandBarContext | null): void {
  const [token] = useState(() => Symbol('page'))
  const register = useCommandBarContextStore((state) => state.register)
  const unregister = useCommandBarContextStore((state) => state.unregister)
  useEffect(() => (context ? register(token, context) : unregister(token)), [token, context, register, unregister])
  useEffect(() => () => unregister(token), [token, unregister])
}
