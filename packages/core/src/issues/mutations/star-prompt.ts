export interface DoneAgentIssue {
  agentId: string
  issueId: string
}

// placeholder: people whose agents finish issues are asked once whether they like the product
export function reportAgentIssueDone(_ws: string, _done: DoneAgentIssue): void {}
