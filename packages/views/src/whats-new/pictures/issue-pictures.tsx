/*
 * Draws still pictures of work on issues: running environments, notes on an agent's reply,
 * dictating a comment, switching the creating actor, and blocking relations. They are composed of
 * the miniatures in `pieces.tsx` and the values in `samples.ts`, and are positioned absolutely
 * within the frame that holds them. Nothing in them reacts to input; a state such as a highlighted
 * row or an open menu is fixed by a prop.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { createShortcutChord } from '@quorvel/core/shortcuts/shortcut-chord.ts'
import {
  ArrowUp,
  AppWindow,
  ChevronDown,
  CircleCheck,
  FileText,
  Flag,
  Focus,
  Globe,
  Laptop,
  Paperclip,
  Plus,
  Quote,
  RotateCw,
  Square,
} from 'lucide-react'
import { ShortcutKeycaps } from '../../layout/keycaps/shortcut-keycaps.tsx'
import { ActorChipArt, AgentHead, EnvRow, Menu, MenuItem, Surface, TextLine } from './pieces.tsx'
import { QUICK_SWITCH_ACTORS, RELATION_BLOCKERS, SAMPLE, VOICE_LEVELS } from './samples.ts'

/**
 * The highlighted environment row shows an ellipsis button in place of its running state, which is
 * where the menu appears to come from. The menu ends at 36 + 122 = 158px: four rows of 28px plus
 * 10px of padding and border. A fifth row would reach 186px and be cut off by the frame of 176px.
 */
export function EnvironmentsArt() {
  const { t } = useT('issues')
  // Both rows show the same expiry. The number is passed as `count` so that the translation can
  // choose its plural form.
  const expiry = t(($) => $.environments.expires_in_hours, { count: 23 })
  return (
    <>
      <Surface className="top-5 left-5 h-60 w-72 p-1.5">
        <div className="flex h-7 items-center gap-1 px-2">
          <span className="font-medium">{t(($) => $.environments.section_title)}</span>
          <ChevronDown size={12} className="text-muted-foreground" />
          <span className="truncate text-muted-foreground">{t(($) => $.environments.running_count, { count: 2 })}</span>
          <Plus size={14} className="ml-auto flex-none text-muted-foreground" />
        </div>
        <div className="flex h-7 items-center gap-2 px-2 text-muted-foreground">
          <Laptop size={14} />
          {SAMPLE.machine}
          <span className="truncate rounded-full bg-muted px-1.5 text-micro">
            {t(($) => $.environments.this_machine)}
          </span>
        </div>
        <EnvRow icon={AppWindow} name={SAMPLE.desktopApp} meta={expiry} active />
        <EnvRow icon={Globe} name={SAMPLE.webApp} meta={`localhost:5173 · ${expiry}`} />
      </Surface>
      <Menu className="top-9 right-4 w-40">
        <MenuItem icon={Focus} active>
          {t(($) => $.environments.focus)}
        </MenuItem>
        <MenuItem icon={FileText}>{t(($) => $.environments.view_logs)}</MenuItem>
        <MenuItem icon={RotateCw}>{t(($) => $.environments.restart)}</MenuItem>
        <MenuItem icon={Square}>{t(($) => $.environments.stop_confirm_item)}</MenuItem>
      </Menu>
    </>
  )
}

/**
 * The selection `[1, 3]` covers the words of 48px, 26px and 58px. With 3px of padding on both
 * sides of a word, it forms one band of 132 + 18 = 150px. The chip below counts 1 because this
 * band stands for a single annotation; a second band would need a count of 2.
 */
export function AnnotationsArt() {
  const { t } = useT('issues')
  return (
    <>
      <Surface className="top-5 left-5 h-60 w-[420px] p-3">
        <AgentHead name={SAMPLE.agent} />
        <div className="mt-1.5 pl-6">
          <TextLine words={[34, 48, 26, 58, 40]} selected={[1, 3]} />
          <TextLine words={[52, 22, 44, 30]} />
          <TextLine words={[28, 60, 36]} />
        </div>
        <div className="mt-3 flex h-10 items-center rounded-[8px] border px-2">
          <span className="flex h-6 items-center gap-1.5 rounded-[6px] bg-muted px-2">
            <Quote size={12} className="text-muted-foreground" />
            {t(($) => $.reply.annotations.count, { count: 1 })}
          </span>
        </div>
      </Surface>
      <Menu className="top-19 right-4 flex w-56 items-center gap-2 pl-2.5">
        <span className="flex-1 truncate text-muted-foreground">{t(($) => $.reply.annotations.note_placeholder)}</span>
        <span className="rounded-[6px] bg-primary px-2 py-1 text-primary-foreground">
          {t(($) => $.reply.annotations.confirm_add_short)}
        </span>
      </Menu>
    </>
  )
}

/**
 * The floating bar spans 28px to 68px from the top and the surface starts at 84px, which leaves a
 * gap of 16px between them. The small bars in the microphone's place have percentage heights, so
 * they need the wrapper of 12px around them: 70% gives 8.4px.
 */
export function VoiceArt() {
  const { t } = useT('issues')
  // The hint in the recording bar is the editor's own text, while the placeholder of the comment
  // field belongs to the issues.
  const { t: ofEditor } = useT('editor')
  // A level is turned into a height of 2.5 + 17.5 × level pixels. Silence (0) gives 2.5px, as high
  // as the bar is wide, so it shows as a dot, dimmed as well; 0.8 gives 16.5px, and 1 gives 20px,
  // the full height of the row. Levels repeat, so the index serves as the key, which is fine for a
  // list that never changes order.
  return (
    <>
      <Surface className="top-21 left-5 h-40 w-[420px] p-3">
        <span className="block truncate text-label text-muted-foreground">
          {t(($) => $.comment.leave_comment_placeholder)}
        </span>
        <div className="mt-5 flex w-[300px] items-center justify-end gap-2 text-muted-foreground">
          <Paperclip size={15} className="mr-auto" />
          <span className="flex size-7 items-center justify-center gap-[2px] rounded-[7px] bg-brand-wash">
            {['70%', '100%', '80%'].map((height) => (
              <span key={height} className="flex h-3 items-center">
                <span className="w-[2.5px] rounded-full bg-brand" style={{ height }} />
              </span>
            ))}
          </span>
          <span className="flex size-7 items-center justify-center rounded-[7px] bg-primary text-primary-foreground opacity-40">
            <ArrowUp size={15} />
          </span>
        </div>
      </Surface>
      <div className="absolute top-7 left-1/2 flex h-10 -translate-x-1/2 items-center gap-3 rounded-full bg-quorvel-ink px-4 text-caption whitespace-nowrap text-quorvel-paper shadow-floating">
        <span className="size-2 flex-none rounded-full bg-[#ff5a52]" />
        <span className="flex h-5 items-center gap-[2px]">
          {VOICE_LEVELS.map((level, index) => (
            <span
              key={index}
              className={cn('w-[2.5px] rounded-full bg-current', level === 0 && 'opacity-40')}
              style={{ height: 2.5 + 17.5 * level }}
            />
          ))}
        </span>
        <span className="tabular-nums">0:07</span>
        <span className="opacity-70">{ofEditor(($) => $.voice.release_to_insert)}</span>
      </div>
    </>
  )
}

/**
 * The same actor appears twice: as the selected chip, at index 1, and by name in the tooltip. The
 * shortcut shows 2 because it counts from one. These three have to change together, and the sample
 * list needs at least two entries, since the tooltip reads the second without a check.
 */
export function QuickSwitchArt() {
  const { t } = useT('modals')
  // The tooltip lies outside the surface and is placed by coordinates of the frame, so it does not
  // move along when the chips change width.
  return (
    <>
      <Surface className="top-8 left-5 h-60 w-[420px] p-3">
        <span className="font-medium">{t(($) => $.create_issue.agent_breadcrumb)}</span>
        <div className="mt-2">
          <TextLine words={[44, 30, 62, 26, 40]} />
          <TextLine words={[36, 54, 20]} />
        </div>
        <div className="mt-5 flex items-center gap-1">
          <span className="pr-1 text-muted-foreground">{t(($) => $.create_issue.agent.created_by)}</span>
          {QUICK_SWITCH_ACTORS.map((actor, index) => (
            <ActorChipArt key={actor.name} {...actor} selected={index === 1} />
          ))}
          <ChevronDown size={13} className="text-muted-foreground" />
        </div>
      </Surface>
      <span className="absolute top-20 left-44 z-10 flex items-center gap-2 rounded-[7px] bg-foreground px-2 py-1 text-caption text-background shadow-menu">
        {QUICK_SWITCH_ACTORS[1]!.name}
        <ShortcutKeycaps
          shortcut={createShortcutChord('2', { alt: true })}
          decorative
          keyClass="border-transparent bg-background/20 text-background"
        />
      </span>
    </>
  )
}

export function IssueRelationsArt() {
  const { t } = useT('issues')
  // Counted from the list that also draws the rows, so the numbers match the icons: one of the two
  // sample blockers has ended, which gives 1 of 2.
  const ended = RELATION_BLOCKERS.filter((blocker) => blocker.ended).length
  // The rows keep to the left 300px or so of the surface, since its right end may be clipped. The
  // dot of an open blocker has margins of 4px around its 6px, which makes 14px, the width of the
  // check icon, so the identifiers line up.
  return (
    <Surface className="top-6 left-6 h-60 w-[420px] p-3">
      <div className="flex w-[300px] items-center font-medium">
        {t(($) => $.relations.title)}
        <Plus size={14} className="ml-auto text-muted-foreground" />
      </div>
      <div className="mt-3 flex w-[300px] items-center gap-1.5">
        <Flag size={13} className="text-destructive" />
        {t(($) => $.relations.blocked_by)}
        <span className="ml-auto text-muted-foreground">
          {t(($) => $.waiting.marker_ended, { finished: ended, total: RELATION_BLOCKERS.length })}
        </span>
      </div>
      {RELATION_BLOCKERS.map(({ identifier, ended: isEnded, words }) => (
        <div key={identifier} className="flex h-7 items-center gap-2">
          {isEnded ? (
            <CircleCheck size={14} className="text-success" />
          ) : (
            <span className="mx-1 size-1.5 rounded-full bg-warning" />
          )}
          <span className="text-muted-foreground tabular-nums">{identifier}</span>
          <TextLine words={words} />
        </div>
      ))}
      <span className="mt-1.5 block max-w-[300px] truncate text-muted-foreground">
        {t(($) => $.waiting.marker_auto_start, { name: SAMPLE.agent })}
      </span>
    </Surface>
  )
}
