import type { Agent } from '../types/agent.ts'

/** Whether this is the assistant that comes with the product. */
export const isOrsaAgent = ({ template }: Pick<Agent, 'template'>): boolean => template === 'orsa'

export const isArchivableAgent = ({ is_builtin }: Pick<Agent, 'is_builtin'>): boolean => is_builtin !== true
