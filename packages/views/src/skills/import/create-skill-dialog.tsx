import type { Skill } from '@quorvel/core/api/endpoints/skills.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { getCurrentSlug, useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import {
  discoverSkillArchivesFromPickerFiles,
  wrapExistingSkillArchive,
  type Discovery,
} from '@quorvel/core/skills/archive/skill-archive.ts'
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
} from '@quorvel/ui/components/dialog.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { X } from 'lucide-react'
import { useRef, useState, type ChangeEvent } from 'react'
import type { SkillCreateMethod } from '../list/skill-create-menu.tsx'
import { LocalForm } from './local-form.tsx'
import { ManualForm } from './manual-form.tsx'
import { RuntimeLocalSkillImportPanel } from './runtime-skill-import-panel.tsx'
import { UrlForm } from './url-form.tsx'
import type { ImportWorkspace } from './use-local-import.ts'

interface CreateSkillDialogProps {
  method: SkillCreateMethod
  onClose: () => void
  onCreated?: (skill: Skill) => void
}

/** Dialog for writing a new skill or importing skills. Open while it is mounted. */
export function CreateSkillDialog({ method, onClose, onCreated }: CreateSkillDialogProps) {
  const { t } = useT('skills')
  const finish = (skill: Skill) => {
    onCreated?.(skill)
    onClose()
  }
  return (
    <Dialog open onOpenChange={(open) => !open && onClose()}>
      <DialogContent
        showCloseButton={false}
        className={cn(
          'flex max-h-[85vh] flex-col sm:max-w-lg',
          method === 'runtime' && 'h-[min(600px,85vh)] sm:max-w-2xl',
        )}
      >
        <DialogHeader className="pr-8">
          <DialogTitle>{t(($) => $.create.method[method].title)}</DialogTitle>
          <DialogDescription>{t(($) => $.create.method[method].desc)}</DialogDescription>
        </DialogHeader>
        {method === 'manual' && <ManualForm onCreated={finish} onCancel={onClose} />}
        {method === 'url' && <UrlForm onCreated={finish} onCancel={onClose} />}
        {method === 'local' && <LocalSources onCreated={finish} onCancel={onClose} />}
        {method === 'runtime' && <RuntimeLocalSkillImportPanel onImported={finish} onBulkDone={onClose} />}
        {/* After the form in the DOM, because a dialog focuses its first control when it opens. */}
        <DialogClose
          render={
            <IconButton
              label={t(($) => $.create.close)}
              aria-label={t(($) => $.create.close_aria)}
              className="absolute top-4 right-4"
            >
              <X />
            </IconButton>
          }
        />
      </DialogContent>
    </Dialog>
  )
}

interface LocalSourcesProps {
  onCreated: (skill: Skill) => void
  onCancel: () => void
}

interface LocalPick {
  /** Increases each time the user selects files, so that results for an earlier selection can be ignored. */
  generation: number
  workspace: ImportWorkspace
  isPreparing: boolean
  prepared: Discovery | undefined
}

/** The pickers for folders and archives, and the skills found in the latest selection. */
function LocalSources(form: LocalSourcesProps) {
  const { t } = useT('skills')
  const id = useWorkspaceId()
  const folder = useRef<HTMLInputElement>(null)
  const archive = useRef<HTMLInputElement>(null)
  const [pick, setPick] = useState<LocalPick>(() => ({
    generation: 0,
    workspace: { id, slug: getCurrentSlug() },
    isPreparing: false,
    prepared: undefined,
  }))

  /** Resets the picker, so that the same folder or file can be picked again. */
  const filesOf = ({ currentTarget }: ChangeEvent<HTMLInputElement>): File[] => {
    const files = [...(currentTarget.files ?? [])]
    currentTarget.value = ''
    return files
  }
  const begin = (found: Omit<LocalPick, 'generation' | 'workspace'>) => {
    const generation = pick.generation + 1
    setPick({ generation, workspace: { id, slug: getCurrentSlug() }, ...found })
    return generation
  }
  const pickFolder = async (files: File[]) => {
    if (files.length === 0) return
    const generation = begin({ isPreparing: true, prepared: undefined })
    const prepared = await discoverSkillArchivesFromPickerFiles(files).catch((): Discovery => ({
      ok: false,
      error: 'unreadable',
    }))
    setPick((held) => (held.generation === generation ? { ...held, isPreparing: false, prepared } : held))
  }
  const pickArchive = ([file]: File[]) => {
    if (!file) return
    const wrapped = wrapExistingSkillArchive(file)
    const prepared: Discovery = wrapped.ok
      ? {
          ok: true,
          roots: [{ id: file.name, preview: wrapped.preview, error: undefined, prepare: async () => wrapped }],
        }
      : wrapped
    begin({ isPreparing: false, prepared })
  }
  return (
    <>
      <input
        ref={folder}
        type="file"
        hidden
        multiple
        webkitdirectory=""
        aria-label={t(($) => $.create.local.choose_folder)}
        onChange={(event) => void pickFolder(filesOf(event))}
      />
      <input
        ref={archive}
        type="file"
        hidden
        accept=".skill,.zip,application/zip"
        aria-label={t(($) => $.create.local.choose_archive)}
        onChange={(event) => pickArchive(filesOf(event))}
      />
      <LocalForm
        key={pick.generation}
        {...form}
        workspace={pick.workspace}
        isPreparing={pick.isPreparing}
        prepared={pick.prepared}
        onChooseFolder={() => folder.current?.click()}
        onChooseArchive={() => archive.current?.click()}
      />
    </>
  )
}
