/*
 * Adds a set of skills to several agents in one go. The agents are split into the user's own and
 * others, narrowed by the search, and ticked into a list of ids. Confirming goes through the
 * ticked agents one by one, sends each only the skills it lacks, and unticks it when it is done.
 * An error therefore leaves exactly the unfinished agents ticked for the next try. The selection
 * and the search live in the inner component, so they last as long as the dialog is open.
 */
import { api } from '@quorvel/core/api/client.ts'
import type { SkillSummary } from '@quorvel/core/api/endpoints/skills.ts'
import { refresh } from '@quorvel/core/cache/entries.ts'
import { toggled } from '@quorvel/core/lib/toggled.ts'
import { useNameMatch } from '@quorvel/core/lib/pinyin.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { workspaceKeys } from '@quorvel/core/workspace/keys.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { CheckboxMark } from '@quorvel/ui/components/checkbox.tsx'
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from '@quorvel/ui/components/collapsible.tsx'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { SearchField } from '@quorvel/ui/components/search-field.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { useIsBusy } from '@quorvel/ui/hooks/use-blocks-closing.ts'
import { useQueryClient } from '@tanstack/react-query'
import { Check, ChevronRight } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { checklistSearch } from '../../pickers/checklist-search.ts'
import { useSingleChange } from '../../platform/use-single-change.ts'
import { WindowedRows } from '../../windowing/windowed-rows.tsx'
import type { SkillActionsContext } from '../use-skill-surroundings.ts'

const MAX_SKILL_CHIPS = 6
const MAX_TOOLTIP_NAMES = 20

type NamedSkill = Pick<SkillSummary, 'id' | 'name'>

/** Splits the agents into the user's own and those of other users. Only admins may change the latter, so for others that list is empty. */
function partitionAgents({ agents, currentUserId, isAdmin }: SkillActionsContext) {
  // Archived agents are dropped before the split, so they appear in neither list.
  const active = agents.filter(({ archived_at }) => !archived_at)
  // The null check matters for agents without an owner: if the user is unknown too, null would
  // equal null and they would count as the user's own.
  const isMine = ({ owner_id }: Agent) => currentUserId !== null && owner_id === currentUserId
  return { mine: active.filter(isMine), others: isAdmin ? active.filter((agent) => !isMine(agent)) : [] }
}

/**
 * Ids of the wanted skills that the agent doesn't have, in the order of `wanted`. An agent that
 * holds "a" and should get "a", "b" and "c" yields "b" and "c". An agent without a skill list
 * counts as having none.
 */
const missingSkills = ({ skills = [] }: Agent, wanted: readonly NamedSkill[]): string[] => {
  const held = new Set(skills.map(({ id }) => id))
  return wanted.flatMap(({ id }) => (held.has(id) ? [] : id))
}

interface AddToAgentDialogProps {
  skills: readonly NamedSkill[]
  context: SkillActionsContext
  open: boolean
  onOpenChange: (open: boolean) => void
}

export const AddToAgentDialog = ({ open, onOpenChange, ...props }: AddToAgentDialogProps) => (
  <Dialog open={open} onOpenChange={onOpenChange}>
    {/* Mounted only while the dialog is open, which resets the selection and the search. */}
    <DialogContent className="flex max-h-[85vh] flex-col">
      <AgentChoice {...props} onClose={() => onOpenChange(false)} />
    </DialogContent>
  </Dialog>
)

interface AgentChoiceProps extends Omit<AddToAgentDialogProps, 'open' | 'onOpenChange'> {
  onClose: () => void
}

function AgentChoice({ skills, context, onClose }: AgentChoiceProps) {
  const { t } = useT('skills')
  const { isRunning: isSaving, run } = useSingleChange()
  useIsBusy(isSaving)
  const client = useQueryClient()
  // Holds ids and not agents, so a tick survives when refreshed agent objects arrive. `add` looks
  // the ids up again and skips those that are no longer there.
  const [selectedIds, setSelectedIds] = useState<readonly string[]>([])
  const [search, setSearch] = useState('')
  const { mine, others } = partitionAgents(context)
  const nameMatches = useNameMatch()
  // Spaces alone count as no search, so they neither filter the agents nor unfold the second
  // group.
  const typed = search.trim()
  const found = (agents: readonly Agent[]) => agents.filter(({ name }) => nameMatches(name, typed))
  // Groups without a match disappear. Other users' agents start folded, but are unfolded during a
  // search because a match would otherwise stay hidden.
  const groups = [
    { key: 'mine', label: t(($) => $.actions.my_agents), agents: found(mine), isOpen: true },
    { key: 'others', label: t(($) => $.actions.other_agents), agents: found(others), isOpen: typed !== '' },
  ].filter(({ agents }) => agents.length > 0)

  const toggle = ({ id }: Agent) => setSelectedIds((ids) => toggled(ids, id))

  const add = async () => {
    // Searches the full lists, not the filtered ones, so an agent that was ticked and then hidden
    // by the search still gets the skills.
    const targets = [...mine, ...others].filter(({ id }) => selectedIds.includes(id))
    const [first] = targets
    // Stops when nothing is ticked or none of the ticked agents is left. After this check `first`
    // can supply the name for the toast.
    if (!first) return
    const isDone = await run(
      async () => {
        // One request at a time, and the first error ends the loop. If the second of three agents
        // fails, the first is already unticked, while the second and third stay ticked.
        for (const agent of targets) {
          const skill_ids = missingSkills(agent, skills)
          // An agent may have received the skills in another way since it was ticked. It then
          // needs no request, but is still unticked and counted as done.
          if (skill_ids.length > 0) await api.addAgentSkills(agent.id, { skill_ids })
          // Deselect agents that already have the skill, so that a retry after an error only covers the others.
          setSelectedIds((ids) => ids.filter((id) => id !== agent.id))
        }
        // Comes after the loop inside the same callback, so it appears only if every agent went
        // through. A retry counts just the agents of that retry.
        toast.success(
          targets.length === 1
            ? t(($) => $.actions.added_toast, { name: first.name })
            : t(($) => $.actions.added_multi_toast, { count: targets.length }),
        )
      },
      t(($) => $.actions.add_failed_toast),
    )
    // Runs after an error too, because the agents before the failed one have already changed.
    refresh(client, workspaceKeys.agents(context.wsId))
    if (isDone) onClose()
  }

  // The search field depends on the unfiltered lists, so it stays when nothing matches. The search
  // is given only agents that lack a skill, as the other rows can't be ticked. Each group's key
  // contains whether a search is active: starting or clearing one remounts the group, which
  // applies `defaultOpen` again, while further letters keep what the user has folded.
  return (
    <>
      <DialogHeader>
        <DialogTitle>{t(($) => $.actions.add_to_agent)}</DialogTitle>
        <SkillChips skills={skills} />
      </DialogHeader>
      {mine.length + others.length > 0 && (
        <SearchField
          label={t(($) => $.actions.search_placeholder)}
          value={search}
          onValueChange={setSearch}
          {...checklistSearch(
            found([...mine, ...others]).filter((agent) => missingSkills(agent, skills).length > 0),
            toggle,
          )}
        />
      )}
      <div data-tab-scroll-root="" className="-mx-2 min-h-24 flex-1 overflow-y-auto">
        {groups.length === 0 && (
          <p className="px-2 py-6 text-center text-muted-foreground">
            {typed ? t(($) => $.actions.no_agents_match) : t(($) => $.actions.no_agents)}
          </p>
        )}
        {groups.map(({ key, label, agents, isOpen }) => (
          <Collapsible key={`${key} ${typed !== ''}`} defaultOpen={isOpen}>
            <CollapsibleTrigger className="group/fold flex h-8 w-full items-center gap-1.5 rounded-sm px-2 text-caption font-medium text-muted-foreground hover:text-foreground">
              <ChevronRight
                size={14}
                aria-hidden
                className="transition-[rotate] group-data-panel-open/fold:rotate-90 motion-reduce:transition-none"
              />
              {label}
              <span className="font-normal text-faint-foreground tabular-nums">{agents.length}</span>
            </CollapsibleTrigger>
            <CollapsibleContent>
              <WindowedRows rows={agents} rowHeight={36}>
                {(agent) => (
                  <AgentPickerRow
                    agent={agent}
                    missing={missingSkills(agent, skills).length}
                    total={skills.length}
                    selected={selectedIds.includes(agent.id)}
                    disabled={isSaving}
                    onToggle={() => toggle(agent)}
                  />
                )}
              </WindowedRows>
            </CollapsibleContent>
          </Collapsible>
        ))}
      </div>
      <DialogFooter>
        <Button variant="outline" disabled={isSaving} onClick={onClose}>
          {t(($) => $.actions.cancel)}
        </Button>
        <Button loading={isSaving} disabled={selectedIds.length === 0} onClick={() => void add()}>
          {isSaving ? t(($) => $.actions.adding) : t(($) => $.actions.add_confirm, { num: selectedIds.length })}
        </Button>
      </DialogFooter>
    </>
  )
}

interface AgentPickerRowProps {
  agent: Agent
  /** The number of selected skills that the agent doesn't have yet. */
  missing: number
  /**
   * The number of skills being added. With 3 in total and 1 missing, the row says that the agent
   * has 2 of 3; with all 3 missing, it says nothing.
   */
  total: number
  selected: boolean
  disabled: boolean
  onToggle: () => void
}

function AgentPickerRow({ agent, missing, total, selected, disabled, onToggle }: AgentPickerRowProps) {
  const { t } = useT('skills')
  // Such a row looks ticked but is disabled and isn't part of the selection, so it doesn't raise
  // the number on the confirm button.
  const hasAll = missing === 0
  return (
    <button
      type="button"
      aria-pressed={selected || hasAll}
      disabled={disabled || hasAll}
      onClick={onToggle}
      className="flex h-9 w-full items-center gap-2.5 rounded-sm px-2 text-left hover:bg-surface-hover disabled:pointer-events-none disabled:opacity-50"
    >
      <CheckboxMark checked={selected || hasAll} />
      <ActorAvatar actorType="agent" actorId={agent.id} size="sm" profileLink={false} />
      <span className="min-w-0 flex-1 truncate">{agent.name}</span>
      {hasAll ? (
        <Check size={16} aria-hidden className="flex-none text-muted-foreground" />
      ) : (
        missing < total && (
          <span className="flex-none text-caption text-muted-foreground">
            {t(($) => $.actions.has_partial, { owned: total - missing, total })}
          </span>
        )
      )}
    </button>
  )
}

/**
 * Shows the first skills as badges and the rest as a number with a tooltip. For 30 skills there
 * are 6 badges and "+24", and the tooltip lists 20 names followed by an ellipsis. The number can
 * take the keyboard focus, so the tooltip isn't limited to mouse users.
 */
function SkillChips({ skills }: { skills: readonly NamedSkill[] }) {
  const more = skills.slice(MAX_SKILL_CHIPS).map(({ name }) => name)
  const names = more.slice(0, MAX_TOOLTIP_NAMES).join(', ')
  return (
    <div className="mt-1 flex flex-wrap gap-1">
      {skills.slice(0, MAX_SKILL_CHIPS).map(({ id, name }) => (
        <Badge key={id} variant="secondary" className="max-w-full font-mono">
          <span className="truncate">{name}</span>
        </Badge>
      ))}
      {more.length > 0 && (
        <TooltipHint label={more.length > MAX_TOOLTIP_NAMES ? `${names}…` : names}>
          <Badge variant="secondary" tabIndex={0}>
            +{more.length}
          </Badge>
        </TooltipHint>
      )}
    </div>
  )
}
