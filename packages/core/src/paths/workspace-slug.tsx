import { createContext, use, useMemo, type ReactNode } from 'react'
import { workspaceScoped, type WorkspacePaths } from './workspace-paths.ts'

const WorkspaceSlugContext = createContext<string | null>(null)

export function WorkspaceSlugProvider({ slug, children }: { slug: string | null; children: ReactNode }) {
  return <WorkspaceSlugContext value={slug}>{children}</WorkspaceSlugContext>
}

export const useWorkspaceSlug = (): string | null => use(WorkspaceSlugContext)

/** The URLs of the current workspace. Without a workspace they are invalid, and the tab store ignores them. */
export function useWorkspacePaths(): WorkspacePaths {
  const slug = useWorkspaceSlug() ?? ''
  return useMemo(() => workspaceScoped(slug), [slug])
}
