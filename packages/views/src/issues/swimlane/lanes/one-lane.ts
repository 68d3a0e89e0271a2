import type { SwimlaneGrouping } from '@quorvel/core/issues/stores/view-state.ts'
import type { ActorRef } from '@quorvel/core/types/actor.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { actorValue } from '@quorvel/core/issues/filters/actor-value.ts'
import type { GroupLabels } from '../../grouping/group-labels.ts'
import { NONE_LANE_ID, ORPHAN_LANE_ID, type SwimLane } from './swim-lane.ts'

type Fields = Pick<SwimLane, 'rawId' | 'title' | 'matches' | 'moveUpdates'> & Partial<SwimLane>

const lane = (grouping: SwimlaneGrouping, fields: Fields): SwimLane => ({
  key: `${grouping}:${fields.rawId}`,
  isPinned: false,
  isOrphan: false,
  identifier: '',
  parentIssue: null,
  project: null,
  actor: null,
  ...fields,
})

export const parentLane = (parentId: string, title: string, parentIssue: SwimLane['parentIssue']) =>
  lane('parent', {
    rawId: parentId,
    title,
    identifier: parentIssue?.identifier ?? '',
    parentIssue,
    matches: (issue) => issue.parent_issue_id === parentId,
    moveUpdates: { parent_issue_id: parentId },
  })

export const noParentLane = ({ noParent }: Pick<GroupLabels, 'noParent'>) =>
  lane('parent', {
    rawId: NONE_LANE_ID,
    isPinned: true,
    title: noParent,
    matches: (issue) => !issue.parent_issue_id,
    moveUpdates: { parent_issue_id: null },
  })

export const otherParentsLane = (title: string, rawId = ORPHAN_LANE_ID) =>
  lane('parent', { rawId, isPinned: true, isOrphan: true, title, matches: () => false, moveUpdates: {} })

export const projectLane = (projectId: string, project: Project | null = null) =>
  lane('project', {
    rawId: projectId,
    title: project?.title ?? '',
    project,
    matches: (issue) => issue.project_id === projectId,
    moveUpdates: { project_id: projectId },
  })

export const noProjectLane = ({ noProject }: Pick<GroupLabels, 'noProject'>) =>
  lane('project', {
    rawId: NONE_LANE_ID,
    isPinned: true,
    title: noProject,
    matches: (issue) => !issue.project_id,
    moveUpdates: { project_id: null },
  })

export const assigneeLane = (actor: ActorRef, title: string) =>
  lane('assignee', {
    rawId: actorValue(actor),
    title,
    actor,
    matches: ({ assignee_type: type, assignee_id: id }) => type === actor.type && id === actor.id,
    moveUpdates: { assignee_type: actor.type, assignee_id: actor.id },
  })

export const noAssigneeLane = ({ noAssignee }: Pick<GroupLabels, 'noAssignee'>) =>
  lane('assignee', {
    rawId: NONE_LANE_ID,
    isPinned: true,
    title: noAssignee,
    matches: (issue) => !issue.assignee_id,
    moveUpdates: { assignee_type: null, assignee_id: null },
  })
