/*
 * Renders the overview of a skill as one column: its identity with any notices, a preview of
 * SKILL.md, the supporting files and the agents that use it. The values come from the parent, and
 * clicks go back to it through callbacks. `canEdit` changes labels and icons and hides the button
 * for adding a file, but it doesn't guard the callbacks. The two lists are separate components,
 * each with its own empty state.
 */
import { byCodeUnits } from '@quorvel/core/lib/by-code-units.ts'
import { showExactly } from '@quorvel/core/lib/show-exactly.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Bot, ChevronRight, File, FileText, History, Lock, Pencil, Plus } from 'lucide-react'
import { memo, type ReactNode } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { CollectionTag } from '../../layout/collection-list/collection-cells.tsx'
import { ObjectIconMark, ObjectIdentity } from '../../layout/object-page/object-identity.tsx'
import { ObjectPageColumn } from '../../layout/object-page/object-page.tsx'
import {
  ObjectSection,
  ObjectSectionAction,
  ObjectSectionCard,
  ObjectSectionEmpty,
} from '../../layout/object-page/object-section.tsx'
import { ROUTE_ICON_COMPONENTS } from '../../layout/route-icons.ts'
import { isMarkdownPath } from './file-paths.ts'
import { SkillContentPreview } from './skill-content-preview.tsx'

interface SkillOverviewProps {
  name: string
  description: string
  content: string
  /**
   * The files other than SKILL.md, in any order, because the list sorts them for display.
   */
  supportingPaths: readonly string[]
  agents: readonly Agent[]
  /**
   * `SkillPage` also passes true while the user's role is still loading, so that the read-only
   * badge doesn't appear briefly for somebody who can edit. It therefore controls only what is
   * shown, and `onOpenSkillMd` has to check the actual permission.
   */
  canEdit: boolean
  /**
   * The version tag is left out for both `null` and `undefined`. The check is by type and not by
   * truthiness, so a version 0 would still get its tag.
   */
  latestVersion: number | null | undefined
  notices: ReactNode
  onOpenVersions: () => void
  /** Opens SKILL.md, in the editor if the user can edit it. */
  onOpenSkillMd: () => void
  onOpenFile: (path: string) => void
  onAddFile: () => void
  onAddToAgent: () => void
}

/**
 * The description is trimmed only for the identity block, while the preview gets it unchanged.
 * Adding the skill to an agent is offered whatever `canEdit` says, as in the header menu.
 */
export function SkillOverview({
  name,
  description,
  content,
  supportingPaths,
  agents,
  canEdit,
  latestVersion,
  notices,
  onOpenVersions,
  onOpenSkillMd,
  onOpenFile,
  onAddFile,
  onAddToAgent,
}: SkillOverviewProps) {
  const { t } = useT('skills')
  return (
    <ObjectPageColumn>
      <div className="flex flex-col gap-4">
        <ObjectIdentity
          media={<ObjectIconMark icon={ROUTE_ICON_COMPONENTS.BookOpenText} />}
          title={showExactly(name)}
          description={showExactly(description.trim())}
          isInFull
          trailing={
            !canEdit && (
              <Badge variant="secondary">
                <Lock size={12} aria-hidden />
                {t(($) => $.detail.read_only)}
              </Badge>
            )
          }
        />
        {notices}
      </div>
      <ObjectSection
        title={t(($) => $.detail.sections.content)}
        action={
          <>
            <ObjectSectionAction icon={History} onClick={onOpenVersions}>
              {t(($) => $.detail.sections.history)}
            </ObjectSectionAction>
            <ObjectSectionAction icon={canEdit ? Pencil : FileText} onClick={onOpenSkillMd}>
              {canEdit ? t(($) => $.detail.sections.edit) : t(($) => $.detail.sections.open)}
            </ObjectSectionAction>
          </>
        }
        count={
          <span className="flex items-center gap-2">
            <span className="font-mono">SKILL.md</span>
            {typeof latestVersion === 'number' && (
              <CollectionTag>{t(($) => $.detail.versions.version_label, { version: latestVersion })}</CollectionTag>
            )}
          </span>
        }
      >
        <SkillContentPreview {...{ name, description, content }} />
      </ObjectSection>
      <ObjectSection
        title={t(($) => $.detail.sections.files)}
        count={supportingPaths.length}
        action={
          canEdit && (
            <ObjectSectionAction icon={Plus} onClick={onAddFile}>
              {t(($) => $.detail.sections.add)}
            </ObjectSectionAction>
          )
        }
      >
        <SupportingFileList paths={supportingPaths} onOpen={onOpenFile} />
      </ObjectSection>
      <ObjectSection
        title={t(($) => $.table.used_by)}
        count={agents.length}
        action={
          <ObjectSectionAction icon={Plus} onClick={onAddToAgent}>
            {t(($) => $.actions.add_to_agent)}
          </ObjectSectionAction>
        }
      >
        <UsedByList agents={agents} />
      </ObjectSection>
    </ObjectPageColumn>
  )
}

interface SupportingFileListProps {
  /**
   * Compared by reference, so a new array with the same paths counts as a change and renders the
   * list again. `SkillPage` memoizes it for this reason.
   */
  paths: readonly string[]
  /** Pass a stable function. Otherwise every keystroke on the page would rerender all files. */
  onOpen: (path: string) => void
}

/**
 * The order is set here, at display time, so a file that was just added, which is last in the
 * draft, still appears at its sorted place. Each path serves as the React key and must therefore
 * occur only once. Long paths wrap instead of being cut off, so that similar paths can be told
 * apart.
 */
const SupportingFileList = memo(function SupportingFileList({ paths, onOpen }: SupportingFileListProps) {
  const { t } = useT('skills')
  if (paths.length === 0)
    return <ObjectSectionEmpty icon={File} description={t(($) => $.detail.files.supporting_empty)} />
  return (
    <ObjectSectionCard>
      {[...paths].toSorted(byCodeUnits).map((path) => {
        const Icon = isMarkdownPath(path) ? FileText : File
        return (
          <button
            key={path}
            type="button"
            onClick={() => onOpen(path)}
            className="group/file flex min-h-9 w-full items-center gap-2.5 px-3.5 py-2 text-left -outline-offset-2 hover:bg-surface-hover"
          >
            <Icon size={16} aria-hidden className="flex-none text-muted-foreground" />
            <span className="min-w-0 flex-1 font-mono text-label font-normal wrap-anywhere">{showExactly(path)}</span>
            <ChevronRight
              size={14}
              aria-hidden
              className="flex-none text-muted-foreground opacity-0 group-hover/file:opacity-100 group-focus-visible/file:opacity-100"
            />
          </button>
        )
      })}
    </ObjectSectionCard>
  )
})

/**
 * Lists the agents in the order received. The rows don't react to clicks, and the avatar's profile
 * link is turned off. Names and descriptions are cut to one line each, and an agent without a
 * description gets no second line, so its name stays centred in the row.
 */
function UsedByList({ agents }: { agents: readonly Agent[] }) {
  const { t } = useT('skills')
  if (agents.length === 0)
    return <ObjectSectionEmpty icon={Bot} description={t(($) => $.detail.overview.used_by_empty)} />
  return (
    <ObjectSectionCard>
      {agents.map(({ id, name, description }) => (
        <div key={id} className="flex min-h-11 items-center gap-2.5 px-3.5 py-1.5">
          <ActorAvatar actorType="agent" actorId={id} size="md" profileLink={false} />
          <div className="min-w-0">
            <div className="truncate text-label">{name}</div>
            {description && <div className="truncate text-caption text-muted-foreground">{description}</div>}
          </div>
        </div>
      ))}
    </ObjectSectionCard>
  )
}
