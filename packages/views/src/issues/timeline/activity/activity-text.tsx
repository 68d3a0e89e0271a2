import { useIssueRouteRef } from '@quorvel/core/issues/refs/cached-issue.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import type { ReactNode } from 'react'
import { AppLink } from '../../../navigation/app-link.tsx'
import { duplicateActivityLink } from './format-activity.ts'

interface ActivityTextProps {
  entry: TimelineEntry
  text: string
  /** A name in the text that is emphasised. */
  about?: string | undefined
}

/** The sentence of an activity, with a link to the issue that it mentions. */
export function ActivityText({ entry, text, about }: ActivityTextProps) {
  const link = duplicateActivityLink(entry)
  if (link) return replaceFirst(text, link.identifier, <IssueLink {...link} />)
  return about ? replaceFirst(text, about, <b className="font-medium text-foreground">{about}</b>) : text
}

function replaceFirst(text: string, part: string, element: ReactNode): ReactNode {
  const at = text.indexOf(part)
  if (at < 0) return text
  return (
    <>
      {text.slice(0, at)}
      {element}
      {text.slice(at + part.length)}
    </>
  )
}

function IssueLink({ id, identifier }: { id: string; identifier: string }) {
  const paths = useWorkspacePaths()
  const ref = useIssueRouteRef(useWorkspaceId(), id)
  return (
    <AppLink
      href={paths.issueDetail(ref)}
      newTabTitle={identifier}
      className="font-mono text-caption text-brand hover:underline"
    >
      {identifier}
    </AppLink>
  )
}
