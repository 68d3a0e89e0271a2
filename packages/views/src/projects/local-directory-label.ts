import type { ProjectResource } from '@quorvel/core/types/project.ts'

/** What a local folder of a project is called: its name, or else its path. */
export function localDirectoryLabel({ label, resource_ref }: Pick<ProjectResource, 'label' | 'resource_ref'>): string {
  const path = (resource_ref.local_path ?? '').trim()
  return (label || resource_ref.label || path).trim() || path
}
