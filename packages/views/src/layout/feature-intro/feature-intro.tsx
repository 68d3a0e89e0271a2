import { cn } from '@quorvel/core/lib/cn.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { BookOpen, type LucideIcon } from 'lucide-react'
import { useId, type ReactNode } from 'react'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import { featureDocsHref, type FeatureDocs } from './feature-docs.ts'
import { FeatureIntroBackdrop } from './feature-intro-backdrop.tsx'

interface FeatureIntroProps {
  icon: LucideIcon
  /** The feature's name. */
  label: string
  title: string
  description: ReactNode
  /** The primary button, which usually creates the first item. */
  action: ReactNode
  docs: FeatureDocs
  /** Replaces the link to the documentation. */
  secondaryAction?: ReactNode
  /** Content below the buttons. */
  footer?: ReactNode
  /** The column names of the list. They appear in the backdrop. */
  columns: readonly string[]
  aside?: 'card' | 'wide'
  /** Content next to the text, usually a `FeatureIntroCarousel` or a list of templates. */
  children: ReactNode
}

/** Covers the backdrop behind a text, so that the text stays readable. */
const backdropCover =
  'relative before:absolute before:-inset-x-4 before:-inset-y-2 before:-z-1 before:bg-page-canvas before:blur-xl'

/**
 * The empty state of a collection page, which introduces the feature. The layout depends on the width of the container.
 */
export function FeatureIntro({
  icon: Icon,
  label,
  title,
  description,
  action,
  docs,
  secondaryAction,
  footer,
  columns,
  aside = 'card',
  children,
}: FeatureIntroProps) {
  const { t } = useT('layout')
  const titleId = useId()
  return (
    <section
      aria-labelledby={titleId}
      className="@container/intro relative isolate h-full min-h-0 w-full overflow-hidden"
    >
      <FeatureIntroBackdrop columns={columns} />
      <div className="h-full overflow-x-hidden overflow-y-auto">
        {/* Clips the cards beyond the right edge, which would else count as content to scroll to. */}
        <div className="flex min-h-full overflow-x-clip">
          <div
            className={cn(
              'm-auto grid w-full max-w-5xl items-center gap-10 px-6 py-12',
              '@3xl/intro:gap-12 @3xl/intro:px-10 @5xl/intro:gap-20',
              aside === 'card'
                ? '@3xl/intro:grid-cols-[minmax(0,1fr)_minmax(0,22.5rem)]'
                : '@4xl/intro:grid-cols-[minmax(0,1fr)_minmax(0,30rem)]',
            )}
          >
            <div className={cn(backdropCover, 'flex max-w-md min-w-0 flex-col items-start')}>
              <div className="flex h-7 items-center gap-1.5 rounded-full border border-surface-border bg-surface px-2.5 text-caption font-medium text-muted-foreground">
                <Icon size={14} aria-hidden />
                {label}
              </div>
              <h2
                id={titleId}
                className="mt-4 text-title-lg text-balance [word-break:auto-phrase] @xl/intro:text-display-sm @5xl/intro:text-display"
              >
                {title}
              </h2>
              <p className="mt-3 text-pretty text-muted-foreground @xl/intro:text-body-lg">{description}</p>
              <div className="mt-6 flex flex-wrap items-center gap-2">
                {action}
                {secondaryAction ?? <DocsLink docs={docs}>{t(($) => $.feature_intro.read_docs)}</DocsLink>}
              </div>
              {footer && <div className="mt-6 w-full">{footer}</div>}
            </div>
            <div className={cn(backdropCover, 'min-w-0')}>{children}</div>
          </div>
        </div>
      </div>
    </section>
  )
}

function DocsLink({ docs, children }: { docs: FeatureDocs; children: ReactNode }) {
  const { getShareableUrl } = useNavigationActions()
  const address = getShareableUrl(featureDocsHref(docs, useLocale()))
  return (
    <Button variant="outline" render={<a href={address} target="_blank" rel="noopener noreferrer" />}>
      <BookOpen />
      {children}
    </Button>
  )
}
