/*
 * Lists the private projects of the workspace with some of their members, and offers a link to
 * those the user belongs to and a join button for the others. Joining takes two steps: the button
 * in a row stores its project in `asked`, which opens the dialog that the rows share, and
 * confirming there runs the mutation. The member line of each row is put together by
 * `useMemberLine`.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { type PrivateProject, privateProjectOverviewOptions } from '@quorvel/core/projects/project-list.ts'
import { useJoinPrivateProject } from '@quorvel/core/projects/project-mutations.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Button, buttonVariants } from '@quorvel/ui/components/button.tsx'
import { useQuery } from '@tanstack/react-query'
import { Check } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { Confirm } from '../../modals/confirm.tsx'
import { AppLink } from '../../navigation/app-link.tsx'
import { ProjectIcon } from '../../projects/components/project-icon.tsx'
import { SettingsCard } from '../blocks/settings-card.tsx'
import { SettingsRow } from '../blocks/settings-row.tsx'
import { SettingsSection } from '../blocks/settings-section.tsx'

/**
 * The number of names in a row before the remaining members are given as a count.
 */
const SHOWN_MEMBERS = 3

/** Lets owners of the workspace join private projects, which only members of the project can open. */
export function PrivateProjectsSection() {
  const { t } = useT('settings')
  const { data: projects, error, refetch } = useQuery(privateProjectOverviewOptions(useWorkspaceId()))
  // The mutation is shared by the rows, so while one join is running, the join buttons of the
  // other projects are disabled too.
  const { mutateAsync: joinProject, isPending } = useJoinPrivateProject()
  // The project to be confirmed, or undefined while the dialog is closed. The whole project is
  // kept, because the dialog needs its title and also has a different description for a project
  // without members.
  const [asked, setAsked] = useState<PrivateProject>()
  // The order of the checks matters. Data comes first, so a list that has been loaded stays
  // visible when a later refetch fails. The message with the retry button appears only if there is
  // an error and no data at all.
  const content = () => {
    if (projects && projects.length > 0)
      return projects.map((project) => (
        <ProjectRow key={project.id} project={project} isJoining={isPending} onJoin={() => setAsked(project)} />
      ))
    if (projects) return <p className="px-4 py-4 text-muted-foreground">{t(($) => $.private_projects.empty)}</p>
    // Neither data nor an error means that the first load is still running.
    if (!error) return <div aria-busy className="h-14" />
    return (
      <SettingsRow label={t(($) => $.private_projects.load_failed)}>
        <Button variant="outline" size="sm" onClick={() => void refetch()}>
          {t(($) => $.private_projects.retry)}
        </Button>
      </SettingsRow>
    )
  }
  return (
    <SettingsSection
      anchor="private-projects"
      title={t(($) => $.private_projects.title)}
      description={t(($) => $.private_projects.description)}
    >
      <SettingsCard>{content()}</SettingsCard>
      <Confirm
        open={asked !== undefined}
        onOpenChange={() => setAsked(undefined)}
        title={t(($) => $.private_projects.join_title, { title: asked?.title ?? '' })}
        description={
          asked?.members.length === 0
            ? t(($) => $.private_projects.join_description_empty)
            : t(($) => $.private_projects.join_description)
        }
        cancelLabel={t(($) => $.private_projects.cancel)}
        confirmLabel={t(($) => $.private_projects.join_confirm)}
        failure={t(($) => $.private_projects.toast_failed)}
        onConfirm={async () => {
          // The function keeps the `asked` of its own render. The message below therefore names
          // the right project even if the state is cleared while the request is running.
          if (!asked) return
          // If joining fails, the error goes on to `Confirm`, which has been given the failure
          // text, and the success message is skipped.
          await joinProject(asked.id)
          toast.success(t(($) => $.private_projects.toast_joined, { title: asked.title }))
        }}
      />
    </SettingsSection>
  )
}

interface ProjectRowProps {
  project: PrivateProject
  isJoining: boolean
  /**
   * Only asks for confirmation. The section does the joining.
   */
  onJoin: () => void
}

/**
 * Keeps no state of its own. Whether a row has the link or the join button depends on `is_member`
 * in the loaded overview, so it changes when that data does.
 */
function ProjectRow({ project, isJoining, onJoin }: ProjectRowProps) {
  const { t } = useT('settings')
  const paths = useWorkspacePaths()
  const memberLine = useMemberLine(project)
  const { id, title, archived_at, is_member } = project
  return (
    <SettingsRow
      label={
        <span className="flex min-w-0 items-center gap-2">
          <ProjectIcon project={project} size="md" />
          <span className="truncate">{title}</span>
          {archived_at && <Badge variant="secondary">{t(($) => $.private_projects.archived)}</Badge>}
        </span>
      }
      description={memberLine}
    >
      {is_member ? (
        <span className="flex items-center gap-3">
          <span className="flex items-center gap-1.5 text-caption text-muted-foreground">
            <Check size={14} />
            {t(($) => $.private_projects.member)}
          </span>
          <AppLink href={paths.projectDetail(id)} className={cn(buttonVariants({ variant: 'outline', size: 'sm' }))}>
            {t(($) => $.private_projects.open)}
          </AppLink>
        </span>
      ) : (
        <Button variant="outline" size="sm" disabled={isJoining} onClick={onJoin}>
          {t(($) => $.private_projects.join)}
        </Button>
      )}
    </SettingsRow>
  )
}

/** Returns the names of the project's lead and its other members, in one line. */
function useMemberLine({ members, lead_type, lead_id }: PrivateProject): string {
  const { t } = useT('settings')
  if (members.length === 0) return t(($) => $.private_projects.no_members)
  // The id counts only if the lead is a member. For another type of lead, nobody in the line is
  // marked, even if an id were the same.
  const isLead = ({ user_id }: { user_id: string }) => lead_type === 'member' && user_id === lead_id
  // The lead goes first so that the cut below can't remove them. The others keep their order.
  const ordered = [...members.filter(isLead), ...members.filter((member) => !isLead(member))]
  // With the members Ana, Ben, Cleo, Dan and Eve, and Cleo as lead, this leaves Cleo, Ana and Ben,
  // with Cleo's name in the lead wording.
  const named = ordered
    .slice(0, SHOWN_MEMBERS)
    .map((member) => (isLead(member) ? t(($) => $.private_projects.lead_name, { name: member.name }) : member.name))
  // In that example 5 - 3 = 2 members remain, and their count becomes the last item of the line.
  // With three members or fewer the result is 0 and nothing is added.
  const others = ordered.length - named.length
  if (others > 0) named.push(t(($) => $.private_projects.more_members, { count: others }))
  return named.join(', ')
}
