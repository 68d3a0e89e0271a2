/** Whoever can act in a workspace. A plugin acts through its hooks and has a name only. */
export type ActorType = 'member' | 'agent' | 'squad' | 'system' | 'plugin'

export interface ActorRef {
  type: ActorType
  id: string
}
