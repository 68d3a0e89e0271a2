import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { ChevronDown } from 'lucide-react'

interface SaveSplitButtonProps {
  viewName: string
  /** Whether the view is visible to everybody in the workspace. */
  shared: boolean
  onSave: () => void
  onSaveAsNew: () => void
}

/** Button that saves the page's changes to the open view, with a menu to save them as a new view. */
export function SaveSplitButton({ viewName: name, shared, onSave, onSaveAsNew }: SaveSplitButtonProps) {
  const { t } = useT('issues')
  const items = [
    {
      label: t(($) => $.views.save_to, { name }),
      hint: shared ? t(($) => $.views.save_to_hint_shared) : t(($) => $.views.save_to_hint_private),
      onClick: onSave,
    },
    {
      label: t(($) => $.views.save_as_new),
      hint: t(($) => $.views.save_as_new_hint, { name }),
      onClick: onSaveAsNew,
    },
  ]
  return (
    <span className="inline-flex">
      <Button size="sm" className="rounded-r-none" onClick={onSave}>
        {t(($) => $.views.save)}
      </Button>
      <DropdownMenu>
        <DropdownMenuTrigger
          aria-label={t(($) => $.views.save_options)}
          render={<Button size="icon-sm" className="w-6 rounded-l-none border-l-primary-foreground/20" />}
        >
          <ChevronDown />
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end" className="w-72">
          {items.map(({ label, hint, onClick }) => (
            <DropdownMenuItem key={label} className="flex-col items-start gap-0" onClick={onClick}>
              <span className="max-w-full truncate">{label}</span>
              <span className="text-caption text-muted-foreground">{hint}</span>
            </DropdownMenuItem>
          ))}
        </DropdownMenuContent>
      </DropdownMenu>
    </span>
  )
}
