import type { FileAttachment, TimelineEntry } from '@quorvel/core/types/comment.ts'
import { expect, it } from 'vitest'
import {
  collectDeliverableFiles,
  deliverableInventoryFromAttachments,
  displayDeliverableFiles,
  mergeDeliverableSources,
} from './deliverable-files.ts'

const upload = (id: string, filename: string, day: number, fields: Partial<FileAttachment> = {}): FileAttachment => ({
  id,
  filename,
  url: '',
  created_at: `2026-03-0${day}`,
  ...fields,
})
const comment = (id: string, day: number, attachments: FileAttachment[], deleted = false): TimelineEntry => ({
  type: 'comment',
  id,
  actor_type: 'member',
  actor_id: 'mira',
  created_at: `2026-03-0${day}`,
  attachments,
  ...(deleted && { deleted_at: '2026-03-09' }),
})
const by = (id: string, day: number) => ({
  comment_id: id,
  comment_author_type: 'agent' as const,
  comment_author_id: 'pip',
  comment_created_at: `2026-03-0${day}`,
})

it('joins the inventory of uploads with the comments that are loaded', () => {
  const inventory = deliverableInventoryFromAttachments([
    upload('1', 'plan.pdf', 1, by('old', 1)),
    upload('2', 'plan.pdf', 2, by('gone', 2)),
    upload('3', 'in-the-description.pdf', 1, { comment_id: null }),
    upload('4', 'notes.md', 1, by('old', 1)),
  ])
  expect(inventory.map(({ id, attachments }) => [id, attachments?.length])).toEqual([
    ['old', 2],
    ['gone', 1],
  ])
  const live = mergeDeliverableSources(inventory, [
    comment('new', 3, [upload('5', 'plan.pdf', 3), upload('1', 'plan.pdf', 1)]),
    comment('gone', 2, [], true),
    { ...comment('activity', 1, []), type: 'activity' },
  ])
  expect(live.map(({ id }) => id)).toEqual(['old', 'new'])
  expect(collectDeliverableFiles(live).map(({ key, versions }) => [key, versions.map(({ id }) => id)])).toEqual([
    ['plan.pdf', ['1', '5']],
    ['notes.md', ['4']],
  ])
})

it('shows each upload of an image, and the newest one of any other file', () => {
  const files = collectDeliverableFiles([
    comment('a', 1, [upload('1', 'view.png', 1), upload('2', 'report.pdf', 1), upload('3', 'cafe\u0301.txt', 1)]),
    comment('b', 2, [upload('4', 'view.png', 2), upload('5', 'report.pdf', 2), upload('6', 'caf\u00e9.txt', 3)]),
  ])
  const shown = displayDeliverableFiles(files)
  expect(shown.map(({ latest, versions }) => [latest.id, versions.length])).toEqual([
    ['6', 2],
    ['5', 2],
    ['4', 2],
    ['1', 2],
  ])
  expect(new Set(shown.map(({ key }) => key)).size).toBe(4)
})
