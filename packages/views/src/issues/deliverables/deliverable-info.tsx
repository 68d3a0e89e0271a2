import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { formatBytes } from '@quorvel/ui/lib/format-bytes.ts'
import { FileText, Image, LocateFixed } from 'lucide-react'
import type { ReactNode } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import type { PreviewAction } from '../../attachments/viewer/preview-panel.tsx'
import type { PreviewItemControls } from '../../attachments/viewer/preview-sequence-provider.tsx'
import type { AttachmentSequenceItem } from '../../editor/attachments/attachment-sequence.ts'
import { fileTypeLabel } from '../../editor/attachments/file-icon.tsx'
import { descriptionPreview } from '../chips/description-preview.ts'
import { DeliveredAgo, UploaderName } from './actor-line.tsx'
import { DeliverableThumbnail } from './deliverable-thumbnail.tsx'
import { useExactTime } from './use-exact-time.ts'

export interface DeliverableInfoProps {
  item: AttachmentSequenceItem
  controls: PreviewItemControls
  /** The comment that the file belongs to. */
  comment: TimelineEntry | undefined
  isInDescription: boolean
  version: { number: number; total: number } | undefined
  /** Closes the viewer and scrolls the page to the file. */
  locate: PreviewAction | undefined
}

/** The file viewer's info panel: the comment to which the file is attached, that comment's other files, and the file's properties. */
export function DeliverableInfo(props: DeliverableInfoProps) {
  const { comment, isInDescription } = props
  return (
    <div className="flex flex-col gap-6 text-label font-normal">
      {(comment !== undefined || isInDescription) && <Source {...props} />}
      <Siblings {...props} />
      <FileRecord {...props} />
    </div>
  )
}

const InfoSection = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="flex flex-col gap-2">
    <h3 className="text-caption font-medium text-muted-foreground">{title}</h3>
    {children}
  </section>
)

function Source({ comment, locate }: DeliverableInfoProps) {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  return (
    <InfoSection title={t(($) => $.deliverables.info_source)}>
      {comment ? (
        <div className="flex items-center gap-1.5">
          <ActorAvatar actorType={comment.actor_type} actorId={comment.actor_id} size="xs" profileLink={false} />
          <span className="truncate font-medium">
            {comment.actor_name ?? getActorName(comment.actor_type, comment.actor_id)}
          </span>
          <DeliveredAgo time={comment.created_at} />
        </div>
      ) : (
        <div className="flex items-center gap-1.5">
          <FileText size={16} aria-hidden className="flex-none text-muted-foreground" />
          {t(($) => $.deliverables.source_description)}
        </div>
      )}
      {comment?.content && (
        <p className="line-clamp-4 wrap-anywhere text-muted-foreground">{descriptionPreview(comment.content)}</p>
      )}
      {locate && (
        <Button variant="outline" size="sm" className="self-start" onClick={locate.onSelect}>
          <LocateFixed size={14} />
          {locate.label}
        </Button>
      )}
    </InfoSection>
  )
}

function Siblings({ item, controls: { items, goTo }, isInDescription }: DeliverableInfoProps) {
  const { t } = useT('issues')
  const siblings = items.filter(({ blockId }) => blockId === item.blockId)
  const count = siblings.length
  if (count < 2) return null
  return (
    <InfoSection
      title={
        isInDescription
          ? t(($) => $.deliverables.info_siblings_description, { count })
          : t(($) => $.deliverables.info_siblings_comment, { count })
      }
    >
      <div className="grid grid-cols-4 gap-1.5">
        {siblings.map(({ key, filename, attachment }) => (
          <button
            key={key}
            type="button"
            title={filename}
            aria-label={filename}
            aria-current={key === item.key || undefined}
            onClick={() => goTo(key)}
            className={cn(
              'aspect-square overflow-hidden rounded-sm ring-1 ring-border',
              key === item.key && 'ring-2 ring-foreground',
            )}
          >
            {attachment ? (
              <DeliverableThumbnail attachment={attachment} showTypeLabel={false} />
            ) : (
              <span className="flex size-full items-center justify-center bg-muted text-muted-foreground">
                <Image size={20} aria-hidden />
              </span>
            )}
          </button>
        ))}
      </div>
    </InfoSection>
  )
}

function FileRecord({ item: { attachment }, version }: DeliverableInfoProps) {
  const { t } = useT('issues')
  const exactTime = useExactTime()
  if (!attachment) return null
  const { filename, content_type, size_bytes = 0, created_at } = attachment
  return (
    <InfoSection title={t(($) => $.deliverables.info_file)}>
      <dl className="grid grid-cols-[auto_minmax(0,1fr)] gap-x-4 gap-y-1.5">
        <InfoRow term={t(($) => $.deliverables.info_type)}>{fileTypeLabel(filename) || content_type || '—'}</InfoRow>
        {size_bytes > 0 && <InfoRow term={t(($) => $.deliverables.info_size)}>{formatBytes(size_bytes)}</InfoRow>}
        <InfoRow term={t(($) => $.deliverables.info_uploader)}>
          <UploaderName upload={attachment} />
        </InfoRow>
        <InfoRow term={t(($) => $.deliverables.info_uploaded_at)}>{exactTime(created_at)}</InfoRow>
        {version && version.total > 1 && (
          <InfoRow term={t(($) => $.deliverables.info_version)}>
            {t(($) => $.deliverables.version_of, { version: version.number, total: version.total })}
          </InfoRow>
        )}
      </dl>
    </InfoSection>
  )
}

const InfoRow = ({ term, children }: { term: string; children: ReactNode }) => (
  <>
    <dt className="text-muted-foreground">{term}</dt>
    <dd className="min-w-0 wrap-anywhere">{children}</dd>
  </>
)
