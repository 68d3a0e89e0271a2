import { refresh } from '../cache/entries.ts'
import { pluginKeys } from '../plugins/plugin-keys.ts'
import { codeHostKeys } from '../source-control/code-hosts.ts'
import { githubKeys } from '../source-control/issue-pull-requests.ts'
import { agentMcpServerKeys } from '../tool-servers/tool-server-data.ts'
import { workspaceKeys } from '../workspace/keys.ts'
import type { RealtimeFamily } from './family.ts'

/** Changes from code hosts, plugins and tool servers. */
export const sourceControlEvents: RealtimeFamily = {
  inWorkspace: (ws) => [
    githubKeys.summaries(ws),
    codeHostKeys.githubInstallations(ws),
    codeHostKeys.vcsConnections(ws),
  ],
  everywhere: [githubKeys.allPullRequests()],

  attach: ({ cache }) => ({
    inBurst: {
      'pull_request:*': ({ issue_id }: { issue_id?: string }, { ws }) => {
        refresh(cache, issue_id ? githubKeys.pullRequests(issue_id) : githubKeys.allPullRequests())
        if (ws) refresh(cache, githubKeys.summaries(ws))
      },
      // The server decides by an issue's status and the workspace's settings what a merge will do to the issue.
      'issue:updated': ({ issue, status_changed }: { issue?: { id?: string }; status_changed?: boolean }) => {
        if (status_changed && issue?.id) refresh(cache, githubKeys.pullRequests(issue.id))
      },
      'workspace:updated': () => refresh(cache, githubKeys.allPullRequests()),
      'github_installation:*': (_event, { ws }) => {
        if (ws) refresh(cache, codeHostKeys.githubInstallations(ws))
      },
      'plugin:*': (_event, { ws }) => {
        if (!ws) return
        // Doesn't refetch all plugin queries, because a new launch would reload open plugin panels.
        refresh(cache, pluginKeys.installed(ws))
        refresh(cache, pluginKeys.packages(ws))
      },
      'mcp_server:*': (_event, { ws }) => {
        if (ws) refresh(cache, workspaceKeys.mcpServers(ws))
        refresh(cache, agentMcpServerKeys.all())
      },
      'agent:*': ({ agent_id }: { agent_id?: string }) => {
        refresh(cache, agent_id ? agentMcpServerKeys.of(agent_id) : agentMcpServerKeys.all())
      },
    },
  }),
}
