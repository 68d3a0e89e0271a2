import { useT } from '@quorvel/core/lib/use-t.ts'
import { createContext, use, useMemo, type ReactNode } from 'react'
import type { DeliverableFile } from './deliverable-files.ts'

type Versions = ReadonlyMap<string, number>

const none: Versions = new Map()
const VersionsContext = createContext(none)

/** Numbers the uploads of each file that has several. */
export function AttachmentVersionsProvider({
  files,
  children,
}: {
  files: readonly DeliverableFile[]
  children: ReactNode
}) {
  const versions = useMemo(
    () =>
      new Map(
        files
          .filter((file) => file.versions.length > 1)
          .flatMap((file) => file.versions.map(({ id }, at) => [id, at + 1] as const)),
      ),
    [files],
  )
  return <VersionsContext value={versions}>{children}</VersionsContext>
}

/** Version numbers by attachment id. Empty outside an issue. */
export const useAttachmentVersions = (): Versions => use(VersionsContext)

/** Hidden from screen readers: the control around it says the version in its name. */
export function VersionBadge({ version }: { version: number }) {
  const { t } = useT('issues')
  return (
    <span aria-hidden className="flex-none rounded-xs bg-muted px-1 text-micro text-muted-foreground tabular-nums">
      {t(($) => $.deliverables.version_short, { version })}
    </span>
  )
}
