import { ProgressRing } from '@quorvel/ui/components/common/progress-ring.tsx'
import { QuorvelIcon } from '@quorvel/ui/components/common/quorvel-icon.tsx'
import { ShimmerText } from '@quorvel/ui/components/common/shimmer-text.tsx'
import { Alert, AlertDescription, AlertTitle } from '@quorvel/ui/components/ui/alert.tsx'
import { Badge, type BadgeProps } from '@quorvel/ui/components/ui/badge.tsx'
import {
  Card,
  CardContent,
  CardDescription,
  CardFooter,
  CardHeader,
  CardTitle,
} from '@quorvel/ui/components/ui/card.tsx'
import { Kbd, KbdGroup } from '@quorvel/ui/components/ui/kbd.tsx'
import { Progress, ProgressLabel, ProgressValue } from '@quorvel/ui/components/ui/progress.tsx'
import { Spinner } from '@quorvel/ui/components/ui/spinner.tsx'
import { WORDMARK } from '@quorvel/ui/lib/quorvel-brand.ts'
import { CircleAlert, Info } from 'lucide-react'
import { useWords } from '../settings.ts'

const badges: BadgeProps['variant'][] = [
  'default',
  'secondary',
  'outline',
  'ghost',
  'brand',
  'success',
  'warning',
  'destructive',
]

export function Marks() {
  const words = useWords()
  return (
    <div className="flex flex-col gap-6">
      <div className="flex flex-wrap items-center gap-4">
        {badges.map((variant) => (
          <Badge key={variant} variant={variant}>
            {words.status}
          </Badge>
        ))}
        <KbdGroup>
          <Kbd compact>⌘</Kbd>
          <Kbd compact>K</Kbd>
        </KbdGroup>
        <Kbd size="md">Esc</Kbd>
        <span className="flex items-center gap-1.5 text-label font-normal text-muted-foreground">
          <ProgressRing done={3} total={7} />
          3/7
        </span>
      </div>
      <div className="flex flex-wrap items-center gap-6 text-label">
        <span className="flex items-center gap-1.5 text-brand">
          <Spinner />
          {words.working}
        </span>
        <span className="flex items-center gap-1.5 font-normal text-muted-foreground">
          <Spinner waiting />
          {words.queued}
        </span>
        <ShimmerText>{words.connecting}</ShimmerText>
        <Progress value={43} className="w-60">
          <ProgressLabel>{words.connecting}</ProgressLabel>
          <ProgressValue />
        </Progress>
      </div>
      <div className="flex flex-wrap items-center gap-4">
        <QuorvelIcon size={20} />
        <QuorvelIcon size={40} mode="think" title="Quorvel" />
        <QuorvelIcon size={40} mode="intro" shape="circle" />
        <svg viewBox={WORDMARK.viewBox} className="h-8 text-foreground" role="img" aria-label="quorvel">
          {WORDMARK.letters.map(({ d, star }) => (
            <g key={d}>
              <path d={d} fill="none" stroke="currentColor" strokeWidth={16} />
              {star && <path d={star} fill="currentColor" />}
            </g>
          ))}
        </svg>
      </div>
      <div className="flex flex-wrap items-start gap-4">
        <Card className="w-72">
          <CardHeader>
            <CardTitle>Atlas</CardTitle>
            <CardDescription>{words.autopilotText}</CardDescription>
          </CardHeader>
          <CardContent>{words.handOver}</CardContent>
          <CardFooter>{words.working}</CardFooter>
        </Card>
        <div className="flex w-96 flex-col gap-3">
          <Alert>
            <Info />
            <AlertTitle>{words.connecting}</AlertTitle>
            <AlertDescription>{words.autopilotText}</AlertDescription>
          </Alert>
          <Alert variant="destructive">
            <CircleAlert />
            <AlertTitle>{words.notSaved}</AlertTitle>
            <AlertDescription>{words.sameMoment}</AlertDescription>
          </Alert>
        </div>
      </div>
    </div>
  )
}
