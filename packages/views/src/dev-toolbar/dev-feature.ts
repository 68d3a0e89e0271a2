import type { User } from '@quorvel/core/types/user.ts'
import type { QueryClient } from '@tanstack/react-query'

export type Tone = 'normal' | 'warn' | 'bad'

/** The current state of a feature, as shown in the panel. */
export interface DevState {
  status: { text: string; tone?: Tone }
  rows?: { label: string; value: string; tone?: Tone }[]
  note?: string
}

export interface DevContext {
  /** The id of the open workspace. Empty if there is none. */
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
  /** The action is hidden if there is no open workspace or no signed-in user. */
  needs?: 'workspace' | 'user'
  /** The values that the user can select. Each is listed as a separate command. */
  choices?: DevChoice[]
  run(context: DevContext, choice: string): void
}

export interface DevFeature {
  id: string
  /** The heading under which the feature is listed in the panel. */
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

/** Returns all actions as commands, in the order of the panel. */
export const devCommands = (features: readonly DevFeature[]): DevCommand[] =>
  features.flatMap((feature) =>
    feature.actions.flatMap((action): DevCommand[] => {
      const key = `${feature.id}/${action.id}`
      if (!action.choices) return [{ key, feature, action }]
      return action.choices.map((choice) => ({ key: `${key}=${choice.value}`, feature, action, choice }))
    }),
  )
