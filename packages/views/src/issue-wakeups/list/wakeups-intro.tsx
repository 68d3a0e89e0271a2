import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { useDescribeSchedule } from '@quorvel/core/schedules/describe-schedule.ts'
import { parseCron } from '@quorvel/core/schedules/schedule-config.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { AlarmClock, Bell, Clock, GitMerge, Plus, RefreshCw } from 'lucide-react'
import type { ReactNode } from 'react'
import { FeatureIntroCarousel } from '../../layout/feature-intro/feature-intro-carousel.tsx'
import { FeatureIntro } from '../../layout/feature-intro/feature-intro.tsx'
import { IntroArtCard, IntroArtConnector, IntroArtTag } from '../../layout/feature-intro/intro-art.tsx'
import { StatusIcon } from '../../issues/glyphs/status-icon.tsx'

const SAMPLE_CRON = '0 9 * * 1-5'
const SAMPLE_TIME = new Date(2026, 0, 5, 9)

interface WakeupsIntroProps {
  columns: readonly string[]
  onCreate: () => void
}

/** Shown in a workspace without any wakeup. */
export function WakeupsIntro({ columns, onCreate }: WakeupsIntroProps) {
  const { t } = useT('autopilots')
  const title = t(($) => $.wakeups.intro.title)
  const slides = { event: <EventArt />, time: <TimeArt />, ends: <EndsArt /> }
  return (
    <FeatureIntro
      icon={AlarmClock}
      label={t(($) => $.wakeups.title)}
      title={title}
      description={t(($) => $.wakeups.intro.description)}
      docs="issue-wakeups"
      columns={columns}
      action={
        <Button onClick={onCreate}>
          <Plus />
          {t(($) => $.wakeups.create)}
        </Button>
      }
    >
      <FeatureIntroCarousel
        label={title}
        slides={Object.entries(slides).map(([id, art]) => ({
          id,
          title: t(($) => $.wakeups.intro.slides[id].title),
          description: t(($) => $.wakeups.intro.slides[id].description),
          art,
        }))}
      />
    </FeatureIntro>
  )
}

const Art = ({ children }: { children: ReactNode }) => (
  <div className="flex w-full max-w-72 flex-col items-center">{children}</div>
)

function EventArt() {
  const { t } = useT('autopilots')
  const { t: ofIssues } = useT('issues')
  return (
    <Art>
      <IntroArtCard className="flex-col items-start gap-1">
        <span className="flex w-full min-w-0 items-center gap-2">
          <StatusIcon status="in_progress" className="size-3.5" />
          <span className="text-caption text-muted-foreground">QRV-218</span>
          <span className="truncate">{t(($) => $.wakeups.intro.art.issue_inbox)}</span>
        </span>
        <span className="flex w-full items-center gap-1.5 text-caption text-muted-foreground">
          <Bell size={12} />
          <span className="truncate">{ofIssues(($) => $.wakeups.cond.pr_merged)}</span>
          <IntroArtTag className="inline-flex items-center gap-1">
            <GitMerge size={10} />
            #86
          </IntroArtTag>
        </span>
      </IntroArtCard>
      <IntroArtConnector />
      <IntroArtCard className="flex-col items-start gap-1 border-brand/50">
        <span className="flex w-full items-center gap-2">
          <span className="grid size-5 place-items-center rounded-full bg-brand-wash text-micro text-brand">A</span>
          Atlas
          <IntroArtTag>{ofIssues(($) => $.wakeups.triggered_by_wakeup)}</IntroArtTag>
        </span>
        <span className="text-caption text-muted-foreground">{t(($) => $.wakeups.intro.art.reply)}</span>
      </IntroArtCard>
    </Art>
  )
}

function TimeArt() {
  const { t } = useT('autopilots')
  const locale = useLocale()
  const describe = useDescribeSchedule()
  const time = new Intl.DateTimeFormat(locale, { month: 'short', day: 'numeric', hour: '2-digit', minute: '2-digit' })
  const rows = [
    { icon: Bell, label: t(($) => $.wakeups.event), detail: t(($) => $.wakeups.intro.art.event_examples) },
    { icon: Clock, label: t(($) => $.wakeups.at), detail: time.format(SAMPLE_TIME) },
    {
      icon: RefreshCw,
      label: t(($) => $.wakeups.recurring),
      detail: describe(parseCron(SAMPLE_CRON, 'UTC')) ?? SAMPLE_CRON,
    },
  ]
  return (
    <Art>
      <div className="w-full rounded-md border border-surface-border bg-surface p-2 text-label shadow-surface">
        <p className="px-2 pb-1 text-caption text-muted-foreground">{t(($) => $.wakeups.trigger)}</p>
        {rows.map(({ icon: Icon, label, detail }) => (
          <div key={label} className="flex h-9 min-w-0 items-center gap-2 rounded-sm px-2 last:bg-brand-wash">
            <Icon size={14} className="flex-none text-muted-foreground" />
            <span className="flex-none">{label}</span>
            <span className="ml-auto truncate text-caption text-muted-foreground">{detail}</span>
          </div>
        ))}
      </div>
    </Art>
  )
}

function EndsArt() {
  const { t } = useT('autopilots')
  const ends = t(($) => $.wakeups.until_issue_ends)
  const rows = [
    { status: 'in_progress', id: 'QRV-218', title: t(($) => $.wakeups.intro.art.issue_inbox), tag: ends },
    { status: 'in_review', id: 'QRV-224', title: t(($) => $.wakeups.intro.art.issue_board), tag: ends },
    {
      status: 'done',
      id: 'QRV-207',
      title: t(($) => $.wakeups.intro.art.issue_paste),
      tag: t(($) => $.wakeups.issue_closed),
    },
  ]
  return (
    <div className="flex w-full max-w-76 flex-col gap-2">
      {rows.map(({ status, id, title, tag }) => (
        <IntroArtCard key={id} className={status === 'done' ? 'opacity-60' : ''}>
          <StatusIcon status={status} className="size-3.5" />
          <span className="flex-none text-caption text-muted-foreground">{id}</span>
          <span className="truncate">{title}</span>
          <IntroArtTag>{tag}</IntroArtTag>
        </IntroArtCard>
      ))}
    </div>
  )
}
