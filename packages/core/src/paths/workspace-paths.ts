/*
 * Builds application URLs, both inside a workspace and outside of one. `workspaceScoped` fixes the
 * slug once and returns functions that append a path to it, with the caller's values
 * percent-encoded one by one. `parseTabSubject` reads the same shapes back, so a segment changed
 * here has to change there too.
 */
import { MY_AGENTS_SCOPE } from './my-agents-scope.ts'

const encode = encodeURIComponent

/** The URLs of one workspace. Use `issueRouteRef` for an issue's `ref`. */
export function workspaceScoped(slug: string) {
  // Encodes only the slug. `path` may hold slashes and a query, so values must be encoded before
  // they are put into it: "plan/v 2.md" becomes `plan%2Fv%202.md` and stays one segment.
  const at = (path: string) => `/${encode(slug)}/${path}`
  return {
    // The bare `/slug` is no page for the tab parser, so the root is the issue list.
    root: () => at('issues'),
    issues: () => at('issues'),
    issueDetail: (ref: string) => at(`issues/${encode(ref)}`),
    issueDeliverable: (ref: string, filename: string) => at(`issues/${encode(ref)}/deliverables/${encode(filename)}`),
    usage: () => at('usage'),
    projects: () => at('projects'),
    projectDetail: (id: string) => at(`projects/${encode(id)}`),
    autopilots: () => at('autopilots'),
    autopilotDetail: (id: string) => at(`autopilots/${encode(id)}`),
    agents: () => at('agents'),
    newAgent: () => at('agents/new'),
    newAgentManual: () => at('agents/new/manual'),
    newAgentDone: (agentId: string) => at(`agents/new/done/${encode(agentId)}`),
    newAgentAiSession: (sessionId: string) => at(`agents/new/ai/${encode(sessionId)}`),
    agentDetail: (id: string) => at(`agents/${encode(id)}`),
    agentConversationStarters: (id: string) => at(`agents/${encode(id)}?view=general&focus=conversation_starters`),
    memberDetail: (id: string) => at(`members/${encode(id)}`),
    squads: () => at('squads'),
    squadDetail: (id: string) => at(`squads/${encode(id)}`),
    inbox: () => at('inbox'),
    chat: () => at('chat'),
    chatWithAgent: (agentId: string) => at(`chat?agent=${encode(agentId)}`),
    chatSession: (sessionId: string) => at(`chat?session=${encode(sessionId)}`),
    myIssues: () => at('my-issues'),
    // Shares the constant with `isMyAgentsSearch`, which tells this URL from plain `my-issues`.
    myAgents: () => at(`my-issues?scope=${MY_AGENTS_SCOPE}`),
    views: () => at('views'),
    runtimes: () => at('runtimes'),
    runtimeDetail: (machineId: string) => at(`runtimes/${encode(machineId)}`),
    // Without the last segment the tab parser would take this for the machine's page.
    runtimeSettings: (machineId: string, runtimeId: string) =>
      at(`runtimes/${encode(machineId)}/runtime/${encode(runtimeId)}`),
    docs: () => at('docs'),
    docDetail: (id: string) => at(`docs/${encode(id)}`),
    docHistory: (id: string) => at(`docs/${encode(id)}/history`),
    docFolder: (id: string) => at(`docs/folders/${encode(id)}`),
    skills: () => at('skills'),
    skillDetail: (id: string) => at(`skills/${encode(id)}`),
    apps: () => at('apps'),
    appDetail: (toolkitSlug: string) => at(`apps/${encode(toolkitSlug)}`),
    settings: () => at('settings'),
    attachmentPreview: (id: string) => at(`attachments/${encode(id)}/preview`),
  }
}

export type WorkspacePaths = ReturnType<typeof workspaceScoped>

/**
 * URLs outside of a workspace. The desktop application has no pages for them: it signs out or opens an overlay instead.
 */
export const paths = {
  workspace: workspaceScoped,
  root: () => '/',
  // The first segments from here on are in `RESERVED_SLUGS`, so that new workspaces can't take
  // them. Added paths need the same.
  login: () => '/login',
  newWorkspace: () => '/workspaces/new',
  invitations: () => '/invitations',
  invite: (id: string) => `/invite/${encode(id)}`,
  onboarding: () => '/onboarding',
}
