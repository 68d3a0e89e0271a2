/*
 * Serves the folders that projects are sorted into, and the link that files a project in a folder.
 * The shared table supplies the routes for creating and patching a folder, while listing, filing
 * and deleting are written by hand because they also touch the links. A filing is a row in `links`
 * that leads from the project to the folder, so neither record stores the other's id. Filing and
 * deleting write within one commit and then announce the same news.
 */
import { optional, readFields, text } from '../engine/fields.ts'
import { findHere } from '../engine/find-here.ts'
import type { Stored } from '../engine/records.ts'
import { canSee, sightOfCall } from '../engine/people.ts'
import { gone } from '../engine/refusal.ts'
import { forMembers } from '../engine/routes.ts'
import { table } from '../engine/table.ts'
import { tell } from '../engine/write.ts'
import { projects } from '../projects/projects.ts'

interface ProjectFolder extends Stored {
  name: string
}

const filed = 'filed_project'
const news = [{ type: 'project_folder:changed', payload: {} }]

const folders = table<ProjectFolder>({
  kind: 'project_folder',
  noun: 'folder',
  path: '/api/project-folders',
  fields: { name: text(1, 64) },
  unique: ['name'],
  event: 'project_folder:changed',
  only: ['create', 'patch'],
})

/** A project belongs to at most one folder, so its link replaces any earlier one. */
export const projectFolderRoutes = [
  ...folders.routes,
  forMembers('GET /api/project-folders', (call) => {
    const held = folders.list(call.store, { workspaceId: call.workspace.id })
    const sight = sightOfCall(call)
    // The folder ids travel as one JSON parameter, so the statement stays the same for any number
    // of folders, and a workspace without folders gets no links.
    const links = call.store.db.all<{ project_id: string; folder_id: string }>(
      `SELECT from_id AS project_id, to_id AS folder_id FROM links WHERE kind = ?
         AND to_id IN (SELECT value FROM json_each(?)) ORDER BY created_at, from_id`,
      [filed, JSON.stringify(held.map(({ id }) => id))],
    )
    // Folders are shown in full, but a link is left out if the caller can't see its project.
    return {
      folders: held.map(({ id, name }) => ({ id, name })),
      filed: links.filter(({ project_id }) => canSee(sight, project_id)),
    }
  }),
  forMembers('POST /api/project-folders/file', (call) => {
    const { store, workspace } = call
    // Leaving out `folder_id` takes the project out of its folder: the old link is deleted below
    // and no new one is written.
    const { project_id, folder_id } = readFields({ project_id: text(1), folder_id: optional(text(1)) }, call.body, true)
    const project = projects.find(store, project_id as string)
    if (project?.workspace_id !== workspace.id || !canSee(sightOfCall(call), project.id)) return gone('project')
    const folder = folder_id ? folders.find(store, folder_id as string) : undefined
    if (folder_id && folder?.workspace_id !== workspace.id) return gone('folder')
    return store.commit(() => {
      store.db.run('DELETE FROM links WHERE kind = ? AND from_id = ?', [filed, project.id])
      if (folder)
        store.db.run('INSERT INTO links (kind, from_id, to_id, created_at) VALUES (?, ?, ?, ?)', [
          filed,
          project.id,
          folder.id,
          store.now(),
        ])
      tell(call, news)
    })
  }),
  forMembers('DELETE /api/project-folders/:id', (call) => {
    const { store } = call
    const folder = findHere(call, folders)
    return store.commit(() => {
      // The links go together with the folder, so that none points to a folder that is gone. The
      // projects themselves stay.
      store.db.run('DELETE FROM links WHERE kind = ? AND to_id = ?', [filed, folder.id])
      folders.remove(store, folder)
      tell(call, news)
    })
  }),
]
