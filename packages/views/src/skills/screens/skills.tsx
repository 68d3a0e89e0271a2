import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { SkillList } from '../list/skill-list.tsx'

/** Route component for the list of skills. Remounts for each workspace, to reset the scope and the selection. */
export default function SkillsPage() {
  return <SkillList key={useWorkspaceId()} />
}
