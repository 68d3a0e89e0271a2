import type { WorkspaceCall } from '../engine/call.ts'
import { readFields, text } from '../engine/fields.ts'
import { refuse } from '../engine/refusal.ts'
import { forMembers } from '../engine/routes.ts'
import { createComment } from '../issues/edit-comments.ts'
import { findIssue } from '../issues/issue.ts'
import { showIssue } from '../issues/show.ts'
import { callingPlugin } from './installations.ts'

const bridge = '/api/plugin-bridge/v1'

function checkScope(call: WorkspaceCall, scope: string): void {
  if (!callingPlugin(call).granted_scopes.includes(scope))
    refuse(403, `The plugin was not granted "${scope}".`, { code: 'scope_missing' })
}

/** The API for plugin pages. Requests are limited by the permissions of both the user and the plugin. */
export const pluginActionRoutes = [
  forMembers(`GET ${bridge}/context`, (call) => {
    const { config, granted_scopes } = callingPlugin(call)
    const issue = call.query.get('issue_id')
    return {
      workspace: { id: call.workspace.id, name: call.workspace.name, slug: call.workspace.slug },
      user: { id: call.userId, name: call.user.name },
      config,
      scopes: granted_scopes,
      ...(issue && { issue: showIssue(call, findIssue(call, issue)) }),
    }
  }),
  forMembers(`GET ${bridge}/issues/:id`, (call) => {
    checkScope(call, 'issues:read')
    return showIssue(call, findIssue(call, call.params['id'] ?? ''))
  }),
  forMembers(`POST ${bridge}/issues/:id/comments`, (call) => {
    checkScope(call, 'comments:write')
    const { content } = readFields({ content: text(1) }, call.body, true) as { content: string }
    return createComment(call, call.params['id'] ?? '', { content })
  }),
]
