import type { User } from '@quorvel/core/types/user.ts'
import type { QueryClient } from '@tanstack/react-query'

export type Tone = 'normal' | 'warn' | 'bad'

/** What the panel shows of a feature at this moment. */
export interface DevState {
  status: { text: string; tone?: Tone }
  rows?: { label: string; value: string; tone?: Tone }[]
  note?: string
}

export interface DevContext {
  /** Empty while no workspace is open. */
  wsId: string
  user: User | null
  queryClient: QueryClient
}

export interface DevChoice {
  value: string
  label: string
}

export interface DevAction {
  id: string
  title: string
  description?: string
  /** Offered only while there is one. */
  needs?: 'workspace' | 'user'
  /** Each is a command of its own. */
  choices?: DevChoice[]
  run(context: DevContext, choice: string): void
}

export interface DevFeature {
  id: string
  /** The section of the panel. */
  group: string
  title: string
  useDevState?: (context: DevContext) => DevState
  actions: DevAction[]
}

export interface DevCommand {
  key: string
  feature: DevFeature
  action: DevAction
  choice?: DevChoice
}

/** Every action as commands, in the order of the panel. */
export const devCommands = (features: readonly DevFeature[]): DevCommand[] =>
  features.flatMap((feature) =>
    feature.actions.flatMap((action): DevCommand[] => {
      const key = `${feature.id}/${action.id}`
      if (!action.choices) return [{ key, feature, action }]
      return action.choices.map((choice) => ({ key: `${key}=${choice.value}`, feature, action, choice }))
    }),
  )
