/*
 * Renders a dropdown with one item per way to create a skill and passes the chosen method to the
 * caller. It creates nothing itself: the caller decides what opens for a method. The list of
 * methods also supplies the type for the callback, so the items and the accepted values can't
 * drift apart.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { FolderUp, Globe, HardDrive, Pencil } from 'lucide-react'
import type { ReactElement } from 'react'
import { CollectionCreateButton } from '../../layout/collection-list/collection-header-buttons.tsx'

/** The ways to add a skill to the workspace. */
export const SKILL_CREATE_METHODS = [
  { method: 'manual', icon: Pencil },
  { method: 'url', icon: Globe },
  { method: 'local', icon: FolderUp },
  { method: 'runtime', icon: HardDrive },
] as const
/**
 * Derived from the list, so a new entry there widens this type too. Without `as const`, `method`
 * would be a plain string, and the lookups in `$.create.method` would lose their checked keys.
 * Each method needs a `title` and a `desc` there.
 */
export type SkillCreateMethod = (typeof SKILL_CREATE_METHODS)[number]['method']

interface SkillCreateMenuProps {
  onCreate: (method: SkillCreateMethod) => void
  /** Custom trigger for the menu. Defaults to the button in the list's header. */
  trigger?: ReactElement
  /**
   * Falls back to 'end'. The introduction of the empty page passes 'start' along with its own
   * trigger.
   */
  align?: 'start' | 'end'
}

export function SkillCreateMenu({ onCreate, trigger, align = 'end' }: SkillCreateMenuProps) {
  const { t } = useT('skills')
  return (
    <DropdownMenu>
      <DropdownMenuTrigger render={trigger ?? <CollectionCreateButton label={t(($) => $.page.new_skill)} />} />
      <DropdownMenuContent align={align} className="w-80">
        {SKILL_CREATE_METHODS.map(({ method, icon: Icon }) => (
          <DropdownMenuItem key={method} className="items-start py-1.5" onClick={() => onCreate(method)}>
            <Icon className="mt-px" />
            <span className="flex min-w-0 flex-col">
              <span className="font-medium">{t(($) => $.create.method[method].title)}</span>
              <span className="text-caption text-pretty text-muted-foreground">
                {t(($) => $.create.method[method].desc)}
              </span>
            </span>
          </DropdownMenuItem>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
