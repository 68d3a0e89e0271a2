import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { Folder, Image, Plus, X } from 'lucide-react'
import { useRef } from 'react'
import { ProjectIcon } from '../../projects/components/project-icon.tsx'

interface ChatAddMenuProps {
  /** Called once for each selected file. Omit it if files can't be attached. */
  onSelectFile?: ((file: File) => void) | undefined
  projects?: readonly Project[]
  projectId?: string | null
  /** Called when the user selects a project. Omit it if that isn't possible. */
  onSelectProject?: ((projectId: string | null) => void) | undefined
  /** True if the server is too old to tell agents about the chat's project. */
  projectContextUnsupported?: boolean
  disabled?: boolean
}

const captionClass = 'px-2 py-1.5 text-caption text-muted-foreground'
const noProjects: readonly Project[] = []

/** The menu for adding files to a message and for selecting the chat's project. */
export function ChatAddMenu({
  onSelectFile,
  projects = noProjects,
  projectId = null,
  onSelectProject,
  projectContextUnsupported = false,
  disabled = false,
}: ChatAddMenuProps) {
  const { t } = useT('chat')
  const chooser = useRef<HTMLInputElement>(null)
  const label = t(($) => $.input.add_tooltip)
  if (!onSelectFile && !onSelectProject) return null
  return (
    <>
      <DropdownMenu>
        <TooltipHint label={label}>
          <DropdownMenuTrigger
            disabled={disabled}
            render={<Button variant="ghost" size="icon-sm" aria-label={label} />}
          >
            <Plus size={16} />
          </DropdownMenuTrigger>
        </TooltipHint>
        <DropdownMenuContent side="top" align="start" sideOffset={6}>
          {onSelectFile && (
            <DropdownMenuItem onClick={() => chooser.current?.click()}>
              <Image size={16} />
              {t(($) => $.input.upload_file)}
            </DropdownMenuItem>
          )}
          {onSelectProject && (
            <DropdownMenuSub>
              <DropdownMenuSubTrigger>
                <Folder size={16} />
                {t(($) => $.input.project_context)}
              </DropdownMenuSubTrigger>
              <DropdownMenuSubContent className="max-h-72 min-w-52 overflow-y-auto">
                {projects.map((project) => (
                  <DropdownMenuItem
                    key={project.id}
                    label={project.title}
                    current={project.id === projectId}
                    onClick={() => onSelectProject(project.id)}
                  >
                    <ProjectIcon project={project} size="md" />
                    <span className="min-w-0 flex-1 truncate">{project.title}</span>
                  </DropdownMenuItem>
                ))}
                {projects.length === 0 && <p className={captionClass}>{t(($) => $.input.no_projects)}</p>}
                {projectId && (
                  <>
                    <DropdownMenuSeparator />
                    <DropdownMenuItem onClick={() => onSelectProject(null)}>
                      <X size={16} />
                      {t(($) => $.input.remove_project_context)}
                    </DropdownMenuItem>
                  </>
                )}
                {projectContextUnsupported && (
                  <>
                    <DropdownMenuSeparator />
                    <p className={`${captionClass} max-w-56`}>{t(($) => $.input.project_context_unsupported)}</p>
                  </>
                )}
              </DropdownMenuSubContent>
            </DropdownMenuSub>
          )}
        </DropdownMenuContent>
      </DropdownMenu>
      <input
        ref={chooser}
        type="file"
        multiple
        hidden
        onChange={({ currentTarget }) => {
          const files = [...(currentTarget.files ?? [])]
          // Reset, because selecting the same file again would otherwise not fire a change event.
          currentTarget.value = ''
          for (const file of files) onSelectFile?.(file)
        }}
      />
    </>
  )
}
