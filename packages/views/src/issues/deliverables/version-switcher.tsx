import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { formatBytes } from '@quorvel/ui/lib/format-bytes.ts'
import { ChevronDown } from 'lucide-react'
import type { PreviewItemControls } from '../../attachments/viewer/preview-sequence-provider.tsx'
import type { DeliverableFile } from './deliverable-files.ts'
import { useExactTime } from './use-exact-time.ts'

export interface VersionSwitcherProps {
  file: DeliverableFile
  /** The number of the version that is shown. */
  version: number
  controls: PreviewItemControls
}

/** Switches between the versions of a file, newest first. */
export function VersionSwitcher({ file: { versions }, version, controls: { items, goTo } }: VersionSwitcherProps) {
  const { t } = useT('issues')
  const exactTime = useExactTime()
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        render={
          <Button
            variant="ghost"
            size="xs"
            aria-label={t(($) => $.deliverables.version_label, { version, total: versions.length })}
          >
            {t(($) => $.deliverables.version_short, { version })}
            <ChevronDown size={12} />
          </Button>
        }
      />
      {/* The menu is rendered outside the viewer, which is dark in every theme. */}
      <DropdownMenuContent className="theme-dark">
        {versions
          .map(({ id, created_at, size_bytes = 0 }, at) => (
            <DropdownMenuItem
              key={id}
              current={at + 1 === version}
              // The viewer may lack a version, for example if its comment hasn't loaded.
              disabled={!items.some(({ key }) => key === id)}
              onClick={() => goTo(id)}
            >
              <span className="min-w-6">{t(($) => $.deliverables.version_short, { version: at + 1 })}</span>
              <span className="text-caption text-muted-foreground">
                {exactTime(created_at)}
                {size_bytes > 0 && ` · ${formatBytes(size_bytes)}`}
              </span>
            </DropdownMenuItem>
          ))
          .toReversed()}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
