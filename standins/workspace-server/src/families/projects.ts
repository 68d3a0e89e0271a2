/*
 * Adds the deletion of a project to the routes that its table supplies. Everything happens in one
 * commit: the project is removed, the change is noted, autopilots are released, the issues are
 * detached, and finally the links to members and the folder are deleted.
 */
import { releaseAutopilotsOf } from '../autopilots/autopilots.ts'
import { canSee, sightOfCall } from '../engine/people.ts'
import { forMembers } from '../engine/routes.ts'
import { remove } from '../engine/write.ts'
import { updateIssue } from '../issues/edit.ts'
import { noteChange } from '../issues/issue.ts'
import { projects } from '../projects/projects.ts'

export const projectRoutes = [
  ...projects.routes,
  forMembers('DELETE /api/projects/:id', (call) => {
    const { store, workspace, params } = call
    const id = params['id'] ?? ''
    store.commit(() => {
      const held = remove(call, projects, id, {
        workspaceId: workspace.id,
        // Being a member of the workspace isn't enough: a project that the caller can't see can't
        // be deleted either.
        may: () => canSee(sightOfCall(call), id),
        announce: () => [{ type: 'project:deleted', payload: { project_id: id } }],
      })
      noteChange(store, 'project', held, true)
      releaseAutopilotsOf(call, id)
      // The issues are kept without a project.
      const left = store.db.all<{ id: string }>('SELECT id FROM issues WHERE project_id = ?', [id])
      // Each issue goes through the ordinary edit instead of one shared UPDATE, so it is handled
      // like any other change of project.
      for (const issue of left) updateIssue(call, issue.id, { project_id: null })
      store.db.run(`DELETE FROM links WHERE kind IN ('project_member', 'filed_project') AND from_id = ?`, [id])
    })
  }),
]
