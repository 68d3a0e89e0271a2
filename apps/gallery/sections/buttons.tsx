/*
 * Draws the buttons in tables, with one row for each kind and one column for each state or size. A
 * single map of states supplies both the column headings and the props that put a button into that
 * state, so headings and cells keep the same order. Small draw functions take those props and are
 * reused for the size table.
 */
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { SubmitButton } from '@quorvel/ui/components/submit-button.tsx'
import { Button, type ButtonSize, type ButtonVariant } from '@quorvel/ui/components/button.tsx'
import { Kbd } from '@quorvel/ui/components/kbd.tsx'
import { ListFilter, Plus } from 'lucide-react'
import type { ReactNode } from 'react'
import { held, StatesTable } from '../states-table.tsx'
import { useWords } from '../settings.ts'
import type { Words } from '../words.ts'

/**
 * Pairs a variant with the key of its caption, not the caption itself, because the words are known
 * only inside the component. A variant missing here gets no row.
 */
const variants: [ButtonVariant, keyof Words][] = [
  ['default', 'save'],
  ['secondary', 'preview'],
  ['outline', 'invite'],
  ['ghost', 'cancel'],
  ['brand', 'hand'],
  ['brandSubtle', 'suggest'],
  ['destructive', 'delete'],
  ['link', 'more'],
]

const states = {
  Rest: {},
  Hover: held.hover,
  Focus: held.focus,
  Active: held.active,
  Disabled: { disabled: true },
  Loading: { loading: true },
}
/**
 * Calls draw once per state, in the order of the keys above, so the third result belongs under
 * Focus.
 */
const inStates = (draw: (props: object) => ReactNode) => Object.values(states).map(draw)

export function Buttons() {
  const words = useWords()
  // The props come last, so they can override what is set here and also add a size or variant.
  const iconButton = (props: object) => (
    <IconButton label={words.filter} shortcut={<Kbd compact>F</Kbd>} disabledReason={words.filtersOn} {...props}>
      <ListFilter />
    </IconButton>
  )
  const withIcon = (size: ButtonSize) => (
    <Button variant="secondary" size={size}>
      <Plus />
      {words.invite}
    </Button>
  )
  // In the size table cells match headings by position: 'sm' stands second, under 28. The icon row
  // has three sizes, which fill the columns from 24 to 32.
  return (
    <div className="flex min-w-min flex-col items-start gap-6">
      <StatesTable
        states={Object.keys(states)}
        rows={{
          ...Object.fromEntries(
            variants.map(([variant, word]) => [
              variant,
              inStates((props) => (
                <Button variant={variant} {...props}>
                  {words[word]}
                </Button>
              )),
            ]),
          ),
          icon: inStates(iconButton),
        }}
      />
      <div className="flex flex-wrap items-start gap-x-16 gap-y-6">
        <StatesTable
          states={['24', '28', '32', '36']}
          rows={{
            text: (['xs', 'sm', 'default', 'lg'] as const).map(withIcon),
            icon: ['icon-xs', 'icon-sm', 'icon'].map((size) => iconButton({ size, variant: 'outline' })),
          }}
        />
        <StatesTable
          states={['Rest', 'Running', 'Disabled', 'Loading']}
          rows={{
            send: [
              <SubmitButton key="rest" ariaLabel={words.save} />,
              <SubmitButton key="running" ariaLabel={words.save} running stopAriaLabel={words.cancel} />,
              <SubmitButton key="disabled" ariaLabel={words.save} disabled disabledReason={words.choose} />,
              <SubmitButton key="loading" ariaLabel={words.save} loading />,
            ],
          }}
        />
      </div>
    </div>
  )
}
