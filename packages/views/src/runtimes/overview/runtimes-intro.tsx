import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { providerDisplayName } from '@quorvel/core/runtimes/provider-names.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Check, Download, Laptop, Server, SquareTerminal } from 'lucide-react'
import type { ReactNode } from 'react'
import { FeatureIntroCarousel } from '../../layout/feature-intro/feature-intro-carousel.tsx'
import { FeatureIntro } from '../../layout/feature-intro/feature-intro.tsx'
import { IntroArtCard, IntroArtTag } from '../../layout/feature-intro/intro-art.tsx'
import { HealthDot } from '../components/runtime-health.tsx'
import { ProviderLogo } from '../components/provider-logo.tsx'
import { useDownloadHref } from './use-download-href.ts'

/** Empty state of the runtimes page in a browser. */
export function RuntimesIntro({ action, cloudRuntimeEnabled }: { action: ReactNode; cloudRuntimeEnabled: boolean }) {
  const { t } = useT('runtimes')
  const art = { local: <LocalArt />, remote: <RemoteArt />, cloud: <CloudArt /> }
  const slides = cloudRuntimeEnabled ? (['local', 'remote', 'cloud'] as const) : (['local', 'remote'] as const)
  return (
    <FeatureIntro
      icon={Server}
      label={t(($) => $.page.title)}
      title={t(($) => $.intro.title)}
      description={t(($) => $.intro.description)}
      docs="daemon-runtimes"
      columns={(['name', 'harness', 'agents', 'workload', 'status'] as const).map((column) =>
        t(($) => $.page.columns[column]),
      )}
      action={action}
      secondaryAction={<DownloadLink size="default" />}
    >
      <FeatureIntroCarousel
        label={t(($) => $.intro.title)}
        slides={slides.map((id) => ({
          id,
          title: t(($) => $.intro.slides[id].title),
          description: t(($) => $.intro.slides[id].description),
          art: art[id],
        }))}
      />
    </FeatureIntro>
  )
}

export function DownloadLink({ size }: { size: 'default' | 'sm' }) {
  const { t } = useT('runtimes')
  const href = useDownloadHref()
  return (
    <Button variant="outline" size={size} render={<a href={href} target="_blank" rel="noopener noreferrer" />}>
      <Download />
      {t(($) => $.page.rows.download_desktop)}
    </Button>
  )
}

function LocalArt() {
  const { t } = useT('runtimes')
  return (
    <div className="flex w-full flex-col gap-2">
      <IntroArtCard>
        <Laptop />
        <span className="min-w-0 flex-1">
          <span className="block truncate">Mira’s laptop</span>
          <span className="block text-micro text-muted-foreground">{t(($) => $.intro.art.this_computer)}</span>
        </span>
        <HealthDot health="online" />
        <span className="text-micro text-muted-foreground">{t(($) => $.health.online.label)}</span>
      </IntroArtCard>
      <span className="px-1 text-micro text-muted-foreground">{t(($) => $.intro.art.detected)}</span>
      <div className="flex flex-wrap gap-1.5">
        {['claude', 'codex', 'opencode'].map((provider) => (
          <IntroArtCard key={provider} className="min-h-7 w-auto gap-1.5 px-2 py-1">
            <ProviderLogo provider={provider} className="size-3.5" />
            {providerDisplayName(provider)}
          </IntroArtCard>
        ))}
      </div>
    </div>
  )
}

function RemoteArt() {
  const { t } = useT('runtimes')
  return (
    <IntroArtCard className="flex-col items-stretch gap-2 py-3">
      <span className="flex items-center gap-2 text-muted-foreground">
        <SquareTerminal size={16} />
        {t(($) => $.intro.art.run_there)}
      </span>
      {['install quorvel', 'quorvel setup'].map((command, index) => (
        <span key={command} className="font-mono text-caption">
          <span className="text-faint-foreground">{index + 1}</span> {command}
        </span>
      ))}
      <span className="flex items-center gap-1.5 text-success">
        <Check size={14} />
        {t(($) => $.intro.art.connected, { name: 'build-02' })}
      </span>
    </IntroArtCard>
  )
}

function CloudArt() {
  const { t } = useT('runtimes')
  const nodes = [
    { name: t(($) => $.intro.art.night_builds), specification: 'large · 80 GB', isOnline: true },
    { name: t(($) => $.intro.art.reviews), specification: 'medium · 40 GB', isOnline: false },
  ]
  return (
    <div className="flex w-full flex-col gap-2">
      <span className="px-1 text-label text-muted-foreground">{t(($) => $.cloud_runtime.title)}</span>
      {nodes.map(({ name, specification, isOnline }) => (
        <IntroArtCard key={name}>
          <Server />
          <span className="min-w-0 flex-1">
            <span className="block truncate">{name}</span>
            <span className="block text-micro text-muted-foreground">{specification}</span>
          </span>
          <IntroArtTag className="flex items-center gap-1">
            <span className={cn('size-1.5 rounded-full', isOnline ? 'bg-success' : 'bg-warning')} />
            {isOnline ? t(($) => $.health.online.label) : t(($) => $.cloud_runtime.creating)}
          </IntroArtTag>
        </IntroArtCard>
      ))}
    </div>
  )
}
