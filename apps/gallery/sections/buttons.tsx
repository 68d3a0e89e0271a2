import { IconButton } from '@quorvel/ui/components/common/icon-button.tsx'
import { Badge } from '@quorvel/ui/components/ui/badge.tsx'
import { Button, type ButtonVariant } from '@quorvel/ui/components/ui/button.tsx'
import { ListFilter } from 'lucide-react'
import { toast } from 'sonner'

const variants: [ButtonVariant, string][] = [
  ['default', 'Save'],
  ['secondary', 'Preview'],
  ['outline', 'Invite'],
  ['ghost', 'Cancel'],
  ['brand', 'Hand to Fern'],
  ['brandSubtle', 'Suggest'],
  ['destructive', 'Delete'],
  ['link', 'Read more'],
]

export function Buttons() {
  return (
    <section className="flex flex-col gap-4">
      <h2 className="text-title-sm">Buttons</h2>
      {variants.map(([variant, label]) => (
        <div key={variant} className="flex items-center gap-12">
          <span className="w-20 text-caption text-faint-foreground">{variant}</span>
          <Button
            variant={variant}
            onClick={() => toast.success('Issue archived', { action: { label: 'Undo', onClick() {} } })}
          >
            {label}
          </Button>
          <Button variant={variant} disabled>
            {label}
          </Button>
          <Button variant={variant} loading>
            {label}
          </Button>
          <Button variant={variant} size="xs">
            {label}
          </Button>
          <Button variant={variant} size="sm">
            {label}
          </Button>
          <Button variant={variant} size="lg">
            <ListFilter />
            {label}
          </Button>
        </div>
      ))}
      <div className="flex gap-4">
        <IconButton label="Filter">
          <ListFilter />
        </IconButton>
        <Badge>3</Badge>
        <Badge variant="secondary">Beta</Badge>
      </div>
    </section>
  )
}
