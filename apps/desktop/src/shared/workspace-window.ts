export const WORKSPACE_SLUG_PATTERN = /^[a-z0-9][a-z0-9-]{0,62}$/
export const MAX_WORKSPACE_PATH_LENGTH = 2048
export const workspaceWindowSwitch = '--quorvel-workspace-window='

export function parseWorkspaceSlug(value: unknown): string | undefined {
  return typeof value === 'string' && WORKSPACE_SLUG_PATTERN.test(value) ? value : undefined
}

/** Returns the path if it belongs to the given workspace, otherwise undefined. */
export function parseWorkspaceWindowPath(slug: string, value: unknown): string | undefined {
  if (typeof value !== 'string' || value.length > MAX_WORKSPACE_PATH_LENGTH) return undefined
  const root = `/${slug}`
  if (!value.startsWith(root)) return undefined
  return /^($|[/?#])/.test(value.slice(root.length)) ? value : undefined
}

export function encodeWorkspaceWindowArgument(slug: string): string {
  if (!parseWorkspaceSlug(slug)) throw new Error('Invalid workspace window slug')
  return workspaceWindowSwitch + slug
}
