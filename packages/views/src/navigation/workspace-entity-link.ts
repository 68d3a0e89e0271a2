import { workspaceSlugForPath } from '@quorvel/core/paths/workspace-slug-for-path.ts'
import { isIssueIdentifier } from '@quorvel/ui/markdown/issue-identifiers.ts'

export interface WorkspaceEntityLink {
  kind: 'issue' | 'project' | 'doc'
  id: string
  /** The workspace's slug. Undefined if the link doesn't contain one. */
  slug: string | undefined
}

const uuid = /^[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i
const isRecordId = (id: string) => uuid.test(id)

const pages: Record<string, { kind: WorkspaceEntityLink['kind']; isId: (id: string) => boolean }> = {
  issues: { kind: 'issue', isId: (id) => isIssueIdentifier(id) || isRecordId(id) },
  projects: { kind: 'project', isId: isRecordId },
  docs: { kind: 'doc', isId: isRecordId },
}

/** The issue, project or document whose page a link leads to. A link with a query or fragment asks for more than that page. */
export function parseWorkspaceEntityLink(href: string, appOrigin: string): WorkspaceEntityLink | undefined {
  const path = appOrigin && href.startsWith(appOrigin) ? href.slice(appOrigin.length) : href
  if (!/^\/(?![/\\])/.test(path) || /[?#]/.test(path)) return undefined
  let segments: string[]
  try {
    segments = path.split('/').filter(Boolean).map(decodeURIComponent)
  } catch {
    return undefined // A "%" that encodes nothing.
  }
  if (segments.length !== 2 && segments.length !== 3) return undefined
  const [route, id] = segments.slice(-2)
  const slug = segments.length === 3 ? segments[0] : undefined
  const page = Object.hasOwn(pages, route!) ? pages[route!] : undefined
  if (!page?.isId(id!) || (slug !== undefined && !workspaceSlugForPath(path))) return undefined
  return { kind: page.kind, id: id!, slug }
}
