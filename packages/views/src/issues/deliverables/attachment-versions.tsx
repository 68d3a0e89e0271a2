import { useT } from '@quorvel/core/lib/use-t.ts'
import type { FileAttachment, TimelineEntry } from '@quorvel/core/types/comment.ts'
import { createContext, use, useMemo, type ReactNode } from 'react'

/** A file that was handed over in the comments of an issue. Uploads with the same name are its versions. */
export interface DeliverableFile {
  key: string
  /** Oldest first. */
  versions: readonly FileAttachment[]
  latest: FileAttachment
}

const compareUploads = (one: FileAttachment, other: FileAttachment) => {
  const [before, after] = [one.created_at ?? '', other.created_at ?? '']
  return before < after ? -1 : before > after ? 1 : 0
}

/** The files of a timeline, the latest first. */
export function buildDeliverableFiles(entries: readonly TimelineEntry[]): DeliverableFile[] {
  const uploads = entries.flatMap(({ attachments = [] }) => attachments).toSorted(compareUploads)
  return [...Map.groupBy(uploads, ({ filename }) => filename)]
    .map(([key, versions]) => ({ key, versions, latest: versions.at(-1)! }))
    .toSorted((one, other) => compareUploads(other.latest, one.latest))
}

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
