import { IconButton } from '@quorvel/ui/components/common/icon-button.tsx'
import { SubmitButton } from '@quorvel/ui/components/common/submit-button.tsx'
import { Button, type ButtonVariant } from '@quorvel/ui/components/ui/button.tsx'
import { Kbd } from '@quorvel/ui/components/ui/kbd.tsx'
import { ListFilter, Plus } from 'lucide-react'
import { StatesTable } from '../states-table.tsx'
import { useWords } from '../settings.ts'
import type { Words } from '../words.ts'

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

export function Buttons() {
  const words = useWords()
  const icon = <ListFilter />
  return (
    <StatesTable
      states={['Rest', 'With an icon', 'Disabled', 'Loading', '24', '28', '36']}
      rows={{
        ...Object.fromEntries(
          variants.map(([variant, word]) => {
            const button = (props: object) => (
              <Button variant={variant} {...props}>
                {words[word]}
              </Button>
            )
            return [
              variant,
              [
                button({}),
                <Button key="icon" variant={variant}>
                  <Plus />
                  {words[word]}
                </Button>,
                button({ disabled: true }),
                button({ loading: true }),
                button({ size: 'xs' }),
                button({ size: 'sm' }),
                button({ size: 'lg' }),
              ],
            ]
          }),
        ),
        icon: [
          <IconButton key="rest" label={words.filter} shortcut={<Kbd compact>F</Kbd>}>
            {icon}
          </IconButton>,
          <IconButton key="outline" label={words.filter} variant="outline">
            {icon}
          </IconButton>,
          <IconButton key="disabled" label={words.filter} disabled disabledReason={words.filtersOn}>
            {icon}
          </IconButton>,
          <IconButton key="loading" label={words.filter} loading>
            {icon}
          </IconButton>,
          <IconButton key="xs" label={words.filter} size="icon-xs">
            {icon}
          </IconButton>,
          <IconButton key="sm" label={words.filter} size="icon-sm">
            {icon}
          </IconButton>,
          <IconButton key="default" label={words.filter} size="icon">
            {icon}
          </IconButton>,
        ],
        send: [
          <SubmitButton key="rest" ariaLabel={words.save} />,
          <SubmitButton key="running" ariaLabel={words.save} running stopAriaLabel={words.cancel} />,
          <SubmitButton key="disabled" ariaLabel={words.save} disabled disabledReason={words.choose} />,
          <SubmitButton key="loading" ariaLabel={words.save} loading />,
        ],
      }}
    />
  )
}
