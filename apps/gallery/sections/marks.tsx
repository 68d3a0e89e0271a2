/*
 * Renders a gallery section of small display pieces: badges, key caps, progress indicators, brand
 * marks, avatars, cards, alerts and a table. Three module-level lists supply the variants, and the
 * component maps over them, so changing a list changes what is shown without touching the markup.
 * The actor list is used twice, once crossed with the avatar sizes and once cut short for a group.
 * Visible text comes partly from the words hook and partly from literals, and the section holds no
 * state of its own.
 */
import { ActorAvatar, type ActorAvatarProps } from '@quorvel/ui/components/actor-avatar.tsx'
import { ProgressRing } from '@quorvel/ui/components/progress-ring.tsx'
import { QuorvelIcon } from '@quorvel/ui/components/quorvel-icon.tsx'
import { QuorvelBleedMark, QuorvelStarRow } from '@quorvel/ui/components/quorvel-stars.tsx'
import { QuorvelWordmark } from '@quorvel/ui/components/quorvel-wordmark.tsx'
import { ShimmerText } from '@quorvel/ui/components/shimmer-text.tsx'
import { Alert, AlertDescription, AlertTitle } from '@quorvel/ui/components/alert.tsx'
import { AvatarGroup, AvatarGroupCount } from '@quorvel/ui/components/avatar-group.tsx'
import { Badge, type BadgeProps } from '@quorvel/ui/components/badge.tsx'
import { Card, CardContent, CardDescription, CardFooter, CardHeader, CardTitle } from '@quorvel/ui/components/card.tsx'
import { Kbd, KbdGroup } from '@quorvel/ui/components/kbd.tsx'
import { Progress, ProgressLabel, ProgressValue } from '@quorvel/ui/components/progress.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '@quorvel/ui/components/table.tsx'
import { AVATAR_SIZE_PX, type AvatarSize } from '@quorvel/ui/lib/avatar.ts'
import { HighlightText } from '@quorvel/views/search/shell/highlight-text.tsx'
import { CircleAlert, Info } from 'lucide-react'
import { useWords } from '../settings.ts'

/**
 * The array order is the display order, and each variant also serves as the React key, so a value
 * must not appear twice. The element type rejects names that the badge does not accept, but it
 * does not demand completeness: a variant added to the badge appears here after it is added to
 * this list by hand.
 */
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

/**
 * Object.keys returns plain strings, so the cast restores the size names as a type. The cast is
 * not checked at run time; it holds as long as the record has no keys outside AvatarSize. Because
 * the list is read from the record, a newly added size turns up in the avatar grid by itself.
 */
const sizes = Object.keys(AVATAR_SIZE_PX) as AvatarSize[]
/**
 * The entries cover a plain actor, an agent with an emoji picture, an agent with initials alone, a
 * squad and the system. Names are used as React keys and must stay distinct. The order matters
 * too, because the avatar group takes the first three entries: Mira Halvorsen, Fern and Atlas.
 */
const actors: ActorAvatarProps[] = [
  { name: 'Mira Halvorsen', initials: 'MH' },
  { name: 'Fern', initials: 'F', isAgent: true, avatarUrl: 'emoji:🦊' },
  { name: 'Atlas', initials: 'A', isAgent: true },
  { name: 'Dispatch', initials: 'D', isSquad: true },
  { name: 'Quorvel', initials: 'Q', isSystem: true },
]

/**
 * Numbers that look related are written separately and have to be changed together: the ring gets
 * 3 of 7, the text beside it spells out 3/7, and the bar further down is set to 43, which is 3/7
 * as a rounded percentage. The +4 after the avatar group is likewise fixed text, not computed from
 * the actor list.
 */
export function Marks() {
  const words = useWords()
  // In both avatar loops the actor is spread after the size, so an actor entry with its own size
  // would override the one from the loop. The highlight sample has its whole query once, at the
  // end of the text, while the word sync also opens the sentence with a capital letter. In the
  // table, index + 4 gives the two rows the days 4 and 5.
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
        <QuorvelWordmark className="h-8" />
        <QuorvelWordmark className="h-8 text-muted-foreground" writeDelayMs={400} />
        <QuorvelStarRow count={5} join lastClassName="text-brand" className="h-6 text-muted-foreground" />
        <div className="relative size-20 overflow-hidden rounded-card border border-surface-border">
          <QuorvelBleedMark enterDelay={0.4} className="absolute -top-5 -right-8 size-28 text-border" />
        </div>
        <p>
          <HighlightText text="Sync stops while two tabs sync" query="two tabs sync" />
        </p>
      </div>
      <div className="flex flex-wrap items-center gap-8">
        {actors.map((actor) => (
          <span key={actor.name} className="flex items-center gap-2">
            {sizes.map((size) => (
              <ActorAvatar key={size} size={size} {...actor} />
            ))}
          </span>
        ))}
        <AvatarGroup>
          {actors.slice(0, 3).map((actor) => (
            <ActorAvatar key={actor.name} size="md" {...actor} />
          ))}
          <AvatarGroupCount>+4</AvatarGroupCount>
        </AvatarGroup>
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
        <div className="w-72">
          <Table>
            <TableHeader>
              <TableRow>
                <TableHead>{words.status}</TableHead>
                <TableHead>{words.dueDate}</TableHead>
              </TableRow>
            </TableHeader>
            <TableBody>
              {[words.working, words.queued].map((word, index) => (
                <TableRow key={word}>
                  <TableCell>{word}</TableCell>
                  <TableCell>{index + 4}.12.2026</TableCell>
                </TableRow>
              ))}
            </TableBody>
          </Table>
        </div>
      </div>
    </div>
  )
}
