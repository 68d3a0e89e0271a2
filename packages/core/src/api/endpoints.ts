import { accountEndpoints } from './endpoints/account.ts'
import { agentBuilderEndpoints } from './endpoints/agent-builder.ts'
import { agentsEndpoints } from './endpoints/agents.ts'
import { attachmentsEndpoints } from './endpoints/attachments.ts'
import { autopilotsEndpoints } from './endpoints/autopilots.ts'
import { catalogEndpoints } from './endpoints/catalog.ts'
import { channelsEndpoints } from './endpoints/channels.ts'
import { chatEndpoints } from './endpoints/chat.ts'
import { cloudEndpoints } from './endpoints/cloud.ts'
import { codexSessionsEndpoints } from './endpoints/codex-sessions.ts'
import { commentsEndpoints } from './endpoints/comments.ts'
import { connectedAppsEndpoints } from './endpoints/connected-apps.ts'
import { docsEndpoints } from './endpoints/docs.ts'
import { environmentsEndpoints } from './endpoints/environments.ts'
import { inboxEndpoints } from './endpoints/inbox.ts'
import { issuesEndpoints } from './endpoints/issues.ts'
import { labelsEndpoints } from './endpoints/labels.ts'
import { membersEndpoints } from './endpoints/members.ts'
import { pinsEndpoints } from './endpoints/pins.ts'
import { pluginsEndpoints } from './endpoints/plugins.ts'
import { projectsEndpoints } from './endpoints/projects.ts'
import { qoderEndpoints } from './endpoints/qoder.ts'
import { runtimesEndpoints } from './endpoints/runtimes.ts'
import { searchEndpoints } from './endpoints/search.ts'
import { sessionEndpoints } from './endpoints/session.ts'
import { skillsEndpoints } from './endpoints/skills.ts'
import { sourceControlEndpoints } from './endpoints/source-control.ts'
import { squadsEndpoints } from './endpoints/squads.ts'
import { tasksEndpoints } from './endpoints/tasks.ts'
import { themeStoreEndpoints } from './endpoints/theme-store.ts'
import { toolServersEndpoints } from './endpoints/tool-servers.ts'
import { usageEndpoints } from './endpoints/usage.ts'
import { viewsEndpoints } from './endpoints/views.ts'
import { wakeupsEndpoints } from './endpoints/wakeups.ts'
import { workflowsEndpoints } from './endpoints/workflows.ts'
import { workspacesEndpoints } from './endpoints/workspaces.ts'

/** Every endpoint family, one line each. `ApiClient` has the methods of all of them. */
export const endpointFamilies = [
  accountEndpoints,
  agentBuilderEndpoints,
  agentsEndpoints,
  attachmentsEndpoints,
  autopilotsEndpoints,
  catalogEndpoints,
  channelsEndpoints,
  chatEndpoints,
  cloudEndpoints,
  codexSessionsEndpoints,
  commentsEndpoints,
  connectedAppsEndpoints,
  docsEndpoints,
  environmentsEndpoints,
  inboxEndpoints,
  issuesEndpoints,
  labelsEndpoints,
  membersEndpoints,
  pinsEndpoints,
  pluginsEndpoints,
  projectsEndpoints,
  qoderEndpoints,
  runtimesEndpoints,
  searchEndpoints,
  sessionEndpoints,
  skillsEndpoints,
  sourceControlEndpoints,
  squadsEndpoints,
  tasksEndpoints,
  themeStoreEndpoints,
  toolServersEndpoints,
  usageEndpoints,
  viewsEndpoints,
  wakeupsEndpoints,
  workflowsEndpoints,
  workspacesEndpoints,
] as const

type UnionToIntersection<U> = (U extends unknown ? (u: U) => void : never) extends (i: infer I) => void ? I : never

export type Endpoints = UnionToIntersection<ReturnType<(typeof endpointFamilies)[number]>>
