import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { SkillList } from '../list/skill-list.tsx'

/** Scope and selection belong to one workspace. */
export default function SkillsPage() {
  return <SkillList key={useWorkspaceId()} />
}
