import type { SidebarProjectRow } from '@quorvel/core/issues/surface/sidebar/project-rows.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { expect, it } from 'vitest'
import { folderDropId, planProjectTreeDrop } from './project-tree.ts'

const project = (id: string) => ({ id }) as Project
const folder = (id: string, ...projects: string[]): SidebarProjectRow => ({
  kind: 'folder',
  id,
  folder: { id, name: id },
  projects: projects.map(project),
})
const loose = (id: string): SidebarProjectRow => ({ kind: 'project', id, project: project(id) })

const rows = [folder('F', 'a', 'b', 'c'), folder('G', 'd'), loose('x'), loose('y')]

it.each([
  { dragged: 'x', over: folderDropId('F'), does: 'files it', drop: { file: ['x', 'F'] } },
  { dragged: 'a', over: folderDropId('F'), does: 'nothing: it is in that folder', drop: null },
  { dragged: 'F', over: folderDropId('G'), does: 'moves the folder', drop: { order: 'G d F a b c x y' } },
  { dragged: 'a', over: 'c', does: 'moves it within its folder', drop: { order: 'F b c a G d x y' } },
  { dragged: 'y', over: 'F', does: 'moves it to the top', drop: { order: 'y F a b c G d x' } },
  { dragged: 'a', over: 'x', does: 'takes it out', drop: { file: ['a', null], order: 'F b c G d a x y' } },
  { dragged: 'x', over: 'd', does: 'files it before', drop: { file: ['x', 'G'], order: 'F a b c G x d y' } },
  { dragged: 'F', over: 'd', does: 'nothing: folders hold no folders', drop: null },
  { dragged: 'x', over: 'x', does: 'nothing', drop: null },
  { dragged: 'x', over: null, does: 'nothing', drop: null },
])('dropping $dragged on $over: $does', ({ dragged, over, drop }) => {
  const planned = planProjectTreeDrop(rows, true, dragged, over)
  const shown = planned && {
    ...(planned.file && { file: [planned.file.projectId, planned.file.folderId] }),
    ...(planned.order && { order: planned.order.join(' ') }),
  }
  expect(shown).toEqual(drop)
})

it('only reorders while projects cannot be filed', () => {
  expect(planProjectTreeDrop(rows, false, 'x', 'd')).toBeNull()
  expect(planProjectTreeDrop(rows, false, 'x', folderDropId('F'))?.order?.join(' ')).toBe('x F a b c G d y')
})
