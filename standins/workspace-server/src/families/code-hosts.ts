/*
 * Simulates linking a workspace to GitHub and to other code hosts. For GitHub, an admin first gets
 * an address with a state token; opening that address uses up the token, stores the installation
 * and announces it, after which its invented repositories can be listed. Other hosts are connected
 * in one request that answers with webhook details. Started installations are held only in this
 * process's memory, so a restart forgets them.
 */
import { randomBytes } from 'node:crypto'
import { atLeast, type OpenCall, type WorkspaceCall } from '../engine/call.ts'
import { readFields, text } from '../engine/fields.ts'
import { findHere } from '../engine/find-here.ts'
import { workspaces } from '../engine/people.ts'
import { records, type Stored } from '../engine/records.ts'
import { gone, refuse } from '../engine/refusal.ts'
import { forAdmins, forMembers, open } from '../engine/routes.ts'
import { insert, remove, tell } from '../engine/write.ts'

interface Installation extends Stored {
  workspace_id: string
  account_login: string
  /**
   * The display name of the user who began the installation, copied at that moment. It is not a
   * user id.
   */
  connected_by: string
}
export const githubInstallations = records<Installation>('github_installation', 'account')

interface Connection extends Stored {
  workspace_id: string
  provider: string
  instance_url: string
  account_login: string
}
export const vcsConnections = records<Connection>('vcs_connection', 'code host')

/** Installations that were started but not yet confirmed, by state token. */
const begun = new Map<string, { workspaceId: string; name: string }>()

const here = ({ workspace }: WorkspaceCall) => ({ workspaceId: workspace.id })
/**
 * can_manage uses the admin level, in line with the forAdmins wrapper on the routes that make
 * changes.
 */
const rights = (call: WorkspaceCall) => ({ configured: true, can_manage: atLeast(call, 'admin') })

function beginInstallation({ store, workspace, user }: WorkspaceCall) {
  // 18 random bytes give 24 characters that can stand in an address. The same token is the ticket
  // in the address and the connection_id in the later event, so the client can match the two.
  const connection_id = randomBytes(18).toString('base64url')
  begun.set(connection_id, { workspaceId: workspace.id, name: user.name })
  return { configured: true, url: `${store.baseUrl}/practice-github/install/${connection_id}`, connection_id }
}

/** Simulates the code host's page on which the user authorises the installation. */
function install({ store, params }: OpenCall) {
  const { ticket = '' } = params
  const started = begun.get(ticket)
  const workspace = started && workspaces.find(store, started.workspaceId)
  if (!workspace) return gone('connection')
  // The ticket works once. Opening the page again finds nothing and ends as gone.
  begun.delete(ticket)
  // Counted before the insert: the first account is named after the slug, and the next one gets
  // the slug with -2.
  const count = githubInstallations.list(store, { workspaceId: workspace.id }).length
  // Takes the place of a full call for insert and tell, since there is no user here.
  const by = { store, workspace }
  store.commit(() => {
    const { id } = insert<Installation>(by, githubInstallations, {
      workspace_id: workspace.id,
      account_login: count === 0 ? workspace.slug : `${workspace.slug}-${count + 1}`,
      connected_by: started.name,
    })
    const installation = { id, workspace_id: workspace.id }
    tell(by, [{ type: 'github_installation:created', payload: { installation, connection_id: ticket } }])
  })
  return new Response('Installed. You can close this page and go back to the application.\n')
}

const names = ['app', 'api', 'website', 'map-tiles', 'field-kit', 'billing', 'design', 'infrastructure']
/**
 * More than the largest page of 100, so clients have to page: three pages at 100, or nine at the
 * default 30.
 */
const REPOSITORIES = 250

/** Returns more repositories than fit on a page, including private and archived ones. */
function repositories(call: WorkspaceCall) {
  const { account_login } = findHere(call, githubInstallations, call.params['installationId'])
  // A missing, zero or non-numeric value becomes undefined, so the defaults of page 1 and 30 per
  // page apply below.
  const [page, size] = ['page', 'per_page'].map((name) => Number(call.query.get(name)) || undefined)
  const all = Array.from({ length: REPOSITORIES }, (_, index) => {
    // Each round goes through the eight names once, and later rounds add a number to keep names
    // unique. Index 0 is app, index 8 is app-2 and index 249 is api-32.
    const round = Math.floor(index / names.length)
    const name = `${names[index % names.length]}${round > 0 ? `-${round + 1}` : ''}`
    // Only the first eight have a description. Every third repository is public, and every
    // sixteenth is archived, starting with infrastructure-2 at index 15.
    return {
      id: `${account_login}-${index + 1}`,
      full_name: `${account_login}/${name}`,
      clone_url: `https://github.com/${account_login}/${name}.git`,
      ...(round === 0 && { description: `The team’s ${name.replace('-', ' ')}` }),
      private: index % 3 !== 2,
      archived: index % 16 === 15,
    }
  })
  const perPage = Math.min(size ?? 30, 100)
  // Page 3 at 100 per page starts at 200 and holds the last 50. A page past the end is an empty
  // list, not an error.
  const from = ((page ?? 1) - 1) * perPage
  return { repositories: all.slice(from, from + perPage) }
}

/** The secret is returned but not stored, because no code host ever sends anything to this server. */
const webhookOf = ({ store }: WorkspaceCall, { id }: Connection) => ({
  webhook_url: `${store.baseUrl}/practice-webhooks/${id}`,
  webhook_path: `/practice-webhooks/${id}`,
  webhook_secret: randomBytes(24).toString('base64url'),
})

/**
 * Connects a code host other than GitHub. The access token is only checked here and does not go
 * into the stored connection.
 */
function connectHost(call: WorkspaceCall) {
  const { provider, instance_url, access_token } = readFields(
    { provider: text(1), instance_url: text(1), access_token: text(1) },
    call.body,
    true,
  ) as Record<string, string>
  // Without a base address, canParse needs a scheme, so a bare host name is refused.
  if (!URL.canParse(instance_url ?? '')) refuse(422, 'Enter the whole address, with https://.')
  if (access_token?.includes('practice:refuse')) refuse(422, 'The code host does not accept this access token.')
  const connection = insert<Connection>(call, vcsConnections, {
    workspace_id: call.workspace.id,
    provider: provider ?? '',
    instance_url: instance_url ?? '',
    account_login: `${call.workspace.slug}-agents`,
  })
  // Each call to webhookOf makes a new secret. The rotate route relies on that and changes nothing
  // in the stored connection.
  return webhookOf(call, connection)
}

const place = '/api/workspaces/:workspaceId'

/** Simulated code hosts. An access token that contains "practice:refuse" is rejected. */
export const codeHostRoutes = [
  forMembers(`GET ${place}/github/installations`, (call) => ({
    ...rights(call),
    installations: githubInstallations.list(call.store, here(call)),
  })),
  forAdmins(`GET ${place}/github/connect-url`, beginInstallation),
  open('GET /practice-github/install/:ticket', install),
  forMembers(`GET ${place}/github/installations/:installationId/repositories`, repositories),
  forAdmins(`DELETE ${place}/github/installations/:installationId`, (call) => {
    // Looking the record up first means an unknown installation is refused before anything is
    // removed or announced.
    const { id } = findHere(call, githubInstallations, call.params['installationId'])
    remove(call, githubInstallations, id, {
      announce: () => [{ type: 'github_installation:deleted', payload: { installation_id: id } }],
    })
  }),
  forMembers(`GET ${place}/vcs-connections`, (call) => ({
    ...rights(call),
    connections: vcsConnections.list(call.store, here(call)),
  })),
  forAdmins(`POST ${place}/vcs-connections`, connectHost),
  forAdmins(`POST ${place}/vcs-connections/:connectionId/rotate`, (call) =>
    webhookOf(call, findHere(call, vcsConnections, call.params['connectionId'])),
  ),
  forAdmins(
    `DELETE ${place}/vcs-connections/:connectionId`,
    (call) => void remove(call, vcsConnections, findHere(call, vcsConnections, call.params['connectionId']).id, {}),
  ),
]
