import type { ProjectResource } from '@quorvel/core/types/project.ts'

/** Returns the label of a project's local folder, or its path if it has none. */
export function localDirectoryLabel({ label, resource_ref }: Pick<ProjectResource, 'label' | 'resource_ref'>): string {
  const path = (resource_ref.local_path ?? '').trim()
  return (label || resource_ref.label || path).trim() || path
}
