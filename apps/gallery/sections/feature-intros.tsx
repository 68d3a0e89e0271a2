/*
 * Draws a feature introduction page with a carousel of three slides inside a frame of fixed
 * height. The captions come from the gallery words, while the feature label comes from the app's
 * own 'layout' translations. The slides are built in the component because they need those words,
 * then go to the carousel, which sits as the child of the introduction.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { FeatureIntroCarousel } from '@quorvel/views/layout/feature-intro/feature-intro-carousel.tsx'
import { FeatureIntro } from '@quorvel/views/layout/feature-intro/feature-intro.tsx'
import {
  IntroArtCard,
  IntroArtConnector,
  IntroArtFork,
  IntroArtTag,
} from '@quorvel/views/layout/feature-intro/intro-art.tsx'
import { CalendarClock, CircleCheck, ClockArrowUp, GitPullRequest, Plus } from 'lucide-react'
import { GalleryWorkspace } from '../gallery-workspace.tsx'
import { useWords } from '../settings.ts'

export function FeatureIntros() {
  const words = useWords()
  const { t } = useT('layout')
  // Each slide needs its own id. The first has the full drawing: a schedule card, a labeled
  // connector, a working agent, then a fork into two result cards. The other two use a single
  // card, which shows the carousel with art of different heights.
  const slides = [
    {
      id: 'schedule',
      title: words.weekly,
      description: words.autopilotText,
      art: (
        <div className="w-60">
          <IntroArtCard>
            <CalendarClock />
            {words.weekly}
            <IntroArtTag>9:00</IntroArtTag>
          </IntroArtCard>
          <IntroArtConnector label={words.start} />
          <IntroArtCard>
            <Spinner />
            Atlas
          </IntroArtCard>
          <IntroArtFork />
          <div className="grid grid-cols-2 gap-2">
            <IntroArtCard>
              <CircleCheck />
              LRK-485
            </IntroArtCard>
            <IntroArtCard>
              <GitPullRequest />
              1284
            </IntroArtCard>
          </div>
        </div>
      ),
    },
    { id: 'hand', title: words.handTitle, description: words.handText, art: <IntroArtCard>Fern</IntroArtCard> },
    { id: 'note', title: words.notSaved, description: words.sameMoment, art: <IntroArtCard>Otis</IntroArtCard> },
  ]
  // The frame hides what overflows, so content taller than h-160 is cut off unless the
  // introduction scrolls by itself. The same translated label names both the page and its
  // carousel.
  return (
    <GalleryWorkspace>
      <div className="h-160 overflow-hidden rounded-page border border-surface-border">
        <FeatureIntro
          icon={ClockArrowUp}
          label={t(($) => $.nav.autopilots)}
          title={words.connecting}
          description={words.autopilotText}
          action={
            <Button>
              <Plus />
              {words.newAutopilot}
            </Button>
          }
          docs="autopilots"
          columns={[words.projectName, words.status, words.dueDate, words.assign]}
        >
          <FeatureIntroCarousel label={t(($) => $.nav.autopilots)} slides={slides} />
        </FeatureIntro>
      </div>
    </GalleryWorkspace>
  )
}
