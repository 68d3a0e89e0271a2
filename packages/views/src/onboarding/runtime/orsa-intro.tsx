/*
 * Shows a heading and a card that presents the assistant: an emoji avatar, a name with a role
 * beside it, and a short description. It takes no props and keeps no state.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { ORSA_PLACEHOLDER_EMOJI } from '@quorvel/core/onboarding/orsa.ts'
import { Item, ItemContent, ItemDescription, ItemMedia, ItemTitle } from '@quorvel/ui/components/item.tsx'
import { StepHeading } from '../frame/step-blocks.tsx'

/**
 * The emoji sits in an element with the image role and the name as its label, so a screen reader
 * announces the name instead of the emoji.
 */
export function OrsaIntro() {
  const { t } = useT('onboarding')
  return (
    <>
      <StepHeading title={t(($) => $.orsa_intro.headline)} />
      <Item variant="outline" className="mb-8">
        <ItemMedia>
          <span
            role="img"
            aria-label={t(($) => $.orsa_intro.name)}
            className="grid size-10 place-items-center rounded-full bg-muted text-title-lg"
          >
            {ORSA_PLACEHOLDER_EMOJI}
          </span>
        </ItemMedia>
        <ItemContent>
          <ItemTitle>
            <span>
              {t(($) => $.orsa_intro.name)}
              <span className="font-normal text-muted-foreground"> · {t(($) => $.orsa_intro.role)}</span>
            </span>
          </ItemTitle>
          <ItemDescription>{t(($) => $.orsa_intro.blurb)}</ItemDescription>
        </ItemContent>
      </Item>
    </>
  )
}
