import type { Route } from './engine/routes.ts'
import { accountRoutes } from './families/account.ts'
import { agentRoutes } from './families/agents.ts'
import { invitationRoutes } from './families/invitations.ts'
import { issueRoutes } from './families/issues.ts'
import { labelRoutes } from './families/labels.ts'
import { memberRoutes } from './families/members.ts'
import { portraitRoutes } from './families/portraits.ts'
import { projectPartRoutes } from './families/project-parts.ts'
import { projectRoutes } from './families/projects.ts'
import { sessionRoutes } from './families/session.ts'
import { squadRoutes } from './families/squads.ts'
import { statusRoutes } from './families/statuses.ts'
import { workflowRoutes } from './families/workflows.ts'
import { workspaceRoutes } from './families/workspaces.ts'
import { attachmentRoutes } from './families/attachments.ts'
import { commentRoutes } from './families/comments.ts'
import { inboxRoutes } from './families/inbox.ts'
import { pinRoutes } from './families/pins.ts'
import { propertyRoutes } from './families/properties.ts'
import { runtimeRoutes } from './families/runtimes.ts'
import { searchIndexRoutes } from './families/search-index.ts'
import { searchRoutes } from './families/search.ts'
import { taskRoutes } from './families/tasks.ts'
import { viewRoutes } from './families/views.ts'
import { issueCreationRoutes } from './families/issue-creation.ts'
import { pullRequestRoutes } from './families/pull-requests.ts'
import { quickActionRoutes } from './families/quick-actions.ts'
import { resourceLabelRoutes } from './families/resource-labels.ts'
import { squadWorkRoutes } from './families/squad-work.ts'
import { projectFolderRoutes } from './families/project-folders.ts'
import { wakeupRoutes } from './families/wakeups.ts'
import { daemonRoutes } from './families/daemons.ts'
import { chatRoutes } from './families/chat.ts'
import { docRoutes } from './families/docs.ts'
import { autopilotRoutes } from './families/autopilots.ts'
import { skillRoutes } from './families/skills.ts'
import { toolServerRoutes } from './families/tool-servers.ts'
import { runtimeWorkRoutes } from './families/runtime-work.ts'
import { cloudNodeRoutes } from './families/cloud-nodes.ts'
import { codexThreadRoutes } from './families/codex-threads.ts'
import { hostedAgentRoutes } from './families/hosted-agents.ts'
import { usageRoutes } from './families/usage.ts'
import { agentBuilderRoutes } from './families/agent-builder.ts'
import { connectedAppRoutes } from './families/connected-apps.ts'
import { environmentRoutes } from './families/environments.ts'
import { channelRoutes } from './families/channels.ts'
import { codeHostRoutes } from './families/code-hosts.ts'
import { outsideServiceRoutes } from './families/outside-services.ts'
import { speechHubRoutes } from './families/speech-hub.ts'
import { themeStoreRoutes } from './families/theme-store.ts'
import { pluginRoutes } from './families/plugins.ts'

/** All routes of the server. Other API requests get the response 501. */
export const routes: Route[] = [
  ...accountRoutes,
  ...agentRoutes,
  ...attachmentRoutes,
  ...invitationRoutes,
  ...issueRoutes,
  ...labelRoutes,
  ...memberRoutes,
  ...portraitRoutes,
  ...projectPartRoutes,
  ...projectRoutes,
  ...sessionRoutes,
  ...squadRoutes,
  ...statusRoutes,
  ...workflowRoutes,
  ...workspaceRoutes,
  ...commentRoutes,
  ...inboxRoutes,
  ...pinRoutes,
  ...propertyRoutes,
  ...runtimeRoutes,
  ...daemonRoutes,
  ...searchRoutes,
  ...searchIndexRoutes,
  ...taskRoutes,
  ...viewRoutes,
  ...issueCreationRoutes,
  ...pullRequestRoutes,
  ...quickActionRoutes,
  ...resourceLabelRoutes,
  ...squadWorkRoutes,
  ...projectFolderRoutes,
  ...wakeupRoutes,
  ...chatRoutes,
  ...docRoutes,
  ...autopilotRoutes,
  ...skillRoutes,
  ...toolServerRoutes,
  ...runtimeWorkRoutes,
  ...cloudNodeRoutes,
  ...codexThreadRoutes,
  ...hostedAgentRoutes,
  ...usageRoutes,
  ...agentBuilderRoutes,
  ...connectedAppRoutes,
  ...environmentRoutes,
  ...channelRoutes,
  ...codeHostRoutes,
  ...outsideServiceRoutes,
  ...pluginRoutes,
  ...speechHubRoutes,
  ...themeStoreRoutes,
]
