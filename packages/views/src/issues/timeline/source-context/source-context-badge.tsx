import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { issueCommentThreadOptions } from '@quorvel/core/issues/queries/issue-side-records.ts'
import type { IssueSourceContext } from '@quorvel/core/types/source-context.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@quorvel/ui/components/dialog.tsx'
import { useQuery } from '@tanstack/react-query'
import { MessageSquareQuote } from 'lucide-react'
import { useMemo, useState } from 'react'
import { useNavigation } from '../../../navigation/navigation-context.tsx'
import { authorLabel, type AuthorLabels } from './author-label.ts'
import { findSourceChanges } from './source-changes.ts'
import { SourceContextContent } from './source-context-content.tsx'

/** Shown on an issue that was created from a comment. Opens the captured discussion. */
export function SourceContextBadge({ context }: { context: IssueSourceContext }) {
  const { t } = useT('issues')
  const [isOpen, setOpen] = useState(false)
  const { identifier } = context.source_issue
  return (
    <>
      <Button
        variant="ghost"
        size="xs"
        className="-ml-2 self-start font-normal text-muted-foreground"
        title={t(($) => $.source_context.show)}
        onClick={() => setOpen(true)}
      >
        <MessageSquareQuote size={14} />
        {t(($) => $.source_context.badge, { identifier })}
      </Button>
      <Dialog open={isOpen} onOpenChange={setOpen}>
        {isOpen && <CapturedSource context={context} onClose={() => setOpen(false)} />}
      </Dialog>
    </>
  )
}

function CapturedSource({ context, onClose }: { context: IssueSourceContext; onClose: () => void }) {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  const navigation = useNavigation()
  const paths = useWorkspacePaths()
  const source =
    context.anchor_comment_state === 'available' && context.can_open_current_source && context.current_source
      ? context.current_source
      : undefined
  const { data: thread } = useQuery({
    ...issueCommentThreadOptions(source?.issue_id ?? '', source?.anchor_comment_id ?? ''),
    enabled: source !== undefined,
  })
  const changes = useMemo(
    () =>
      thread &&
      findSourceChanges(context, thread, ({ author_type, author_id }) => getActorName(author_type, author_id)),
    [context, thread, getActorName],
  )
  const labels: AuthorLabels = {
    unavailable: (name) => t(($) => $.source_context.author_unavailable, { name }),
    renamed: (name, current) => t(($) => $.source_context.author_renamed, { name, current }),
    archived: t(($) => $.source_context.author_archived),
    deletedAgent: t(($) => $.source_context.author_deleted_agent),
    noLongerInWorkspace: t(($) => $.source_context.author_left),
  }
  const authors = new Map(context.comment_thread.map(({ id, author }) => [id, author]))
  const open = () => {
    if (!source) return
    onClose()
    navigation.push(`${paths.issueDetail(source.identifier || source.issue_id)}#comment-${source.anchor_comment_id}`)
  }
  return (
    <DialogContent className="flex max-h-[85vh] flex-col sm:max-w-2xl">
      <DialogHeader>
        <DialogTitle>{t(($) => $.source_context.title)}</DialogTitle>
        <DialogDescription>{t(($) => $.source_context.hint)}</DialogDescription>
      </DialogHeader>
      <SourceContextContent
        sourceIssue={context.source_issue}
        comments={context.comment_thread}
        anchorCommentId={context.anchor_comment_id}
        getAuthorLabel={({ id }) => {
          const author = authors.get(id)
          return author && authorLabel(context, author.type, author.id, author.name, labels)
        }}
        {...changes}
        className="min-h-0 flex-1 overflow-y-auto"
      />
      <DialogFooter>
        {!source && (
          <p className="mr-auto self-center text-caption text-muted-foreground">
            {t(($) => $.source_context.source_unavailable)}
          </p>
        )}
        <Button disabled={!source} onClick={open}>
          {t(($) => $.source_context.open_source)}
        </Button>
      </DialogFooter>
    </DialogContent>
  )
}
