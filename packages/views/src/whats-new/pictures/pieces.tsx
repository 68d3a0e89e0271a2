/*
 * Provides the building blocks of the illustrations: floating containers, rows, chips and bars
 * that stand in for text. `Surface` and `Menu` are positioned by the picture that uses them, and
 * the other pieces are laid out inside. `Bar` and `RoundMark` are shared by several pieces and
 * stay private. The pieces hold no state, so `active` or `selected` is a fixed look chosen by the
 * caller.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Archive, Bot, Clock, Ellipsis, Users, type LucideIcon } from 'lucide-react'
import type { CSSProperties, ReactNode } from 'react'
import type { ThemeSample } from './samples.ts'

/** Miniatures of the product's own interface. The illustrations are composed of them, so that they follow the theme and the language. */

interface PlacedProps {
  /** Sets the position and the size within the illustration. */
  className: string
  children: ReactNode
}

/** Larger than the illustration, which clips it at the right or at the bottom. */
export const Surface = ({ className, children }: PlacedProps) => (
  <div
    className={cn(
      'absolute overflow-hidden rounded-[10px] border bg-popover text-caption text-foreground shadow-floating',
      className,
    )}
  >
    {children}
  </div>
)

/**
 * Unlike `Surface` it does not clip its content, and `z-10` puts it above a surface whatever their
 * order in the picture.
 */
export const Menu = ({ className, children }: PlacedProps) => (
  <div
    className={cn(
      'absolute z-10 rounded-[10px] border bg-popover p-1 text-caption text-popover-foreground shadow-menu',
      className,
    )}
  >
    {children}
  </div>
)

interface MenuItemProps {
  icon: LucideIcon
  active?: boolean
  danger?: boolean
  /** Shown at the right end of the row. */
  detail?: ReactNode
  children: ReactNode
}

/**
 * A dangerous row leaves its icon without a colour class, so the icon inherits the red of the row;
 * otherwise the icon is muted. The label takes the free width and truncates, which keeps `detail`
 * whole at the right end.
 */
export const MenuItem = ({ icon: Icon, active, danger, detail, children }: MenuItemProps) => (
  <div
    className={cn(
      'flex h-7 items-center gap-2 rounded-[6px] px-2 whitespace-nowrap',
      active && 'bg-accent text-accent-foreground',
      danger && 'text-destructive',
    )}
  >
    <Icon size={14} className={cn('flex-none', !danger && 'text-muted-foreground')} />
    <span className="flex-1 truncate">{children}</span>
    {detail && <span className="pl-3 text-muted-foreground tabular-nums">{detail}</span>}
  </div>
)

/**
 * The size comes through `style` because it is often a number known at run time, for which
 * Tailwind cannot generate a class. `flex-none` keeps the given width where a flex row gets too
 * narrow.
 */
const Bar = ({ className, style }: { className?: string; style: CSSProperties }) => (
  <span className={cn('block flex-none rounded-full', className)} style={style} />
)

/**
 * Colours are set inline from the sample, so a thumbnail looks the same whichever theme is in use.
 * The left quarter is the panel; `marginTop: 'auto'` pushes the accent bar to the bottom of the
 * other part.
 */
export function ThemeThumb({ theme: { paper, panel, ink, accent } }: { theme: ThemeSample }) {
  // The lines share one ink and differ by opacity: 0.8 reads as a heading, 0.25 as body text.
  // Widths are percentages of the column.
  const line = (width: string, opacity: number) => <Bar style={{ width, height: 3, backgroundColor: ink, opacity }} />
  return (
    <span className="flex h-12 overflow-hidden rounded-[6px] border" style={{ backgroundColor: paper }}>
      <span className="flex w-1/4 flex-col gap-1 p-1.5" style={{ backgroundColor: panel }}>
        {line('80%', 0.35)}
        {line('60%', 0.35)}
        {line('70%', 0.35)}
      </span>
      <span className="flex flex-1 flex-col gap-1 p-1.5">
        {line('45%', 0.8)}
        {line('90%', 0.25)}
        {line('80%', 0.25)}
        {line('65%', 0.25)}
        <Bar style={{ width: 16, height: 6, marginTop: 'auto', backgroundColor: accent }} />
      </span>
    </span>
  )
}

interface EnvRowProps {
  icon: LucideIcon
  name: string
  meta: string
  active?: boolean
}

/**
 * The active row looks hovered: a menu button replaces the running state. The second line is
 * indented by 22px, the icon's 14px plus the gap of 8px, so it starts under the name.
 */
export function EnvRow({ icon: Icon, name, meta, active }: EnvRowProps) {
  const { t } = useT('issues')
  return (
    <div className={cn('flex flex-col gap-0.5 rounded-[6px] px-2 py-1.5', active && 'bg-accent')}>
      <span className="flex items-center gap-2">
        <Icon size={14} className="flex-none text-success" />
        <span className="flex-1 truncate font-medium">{name}</span>
        {active ? (
          <span className="flex size-5 items-center justify-center rounded-[5px] border bg-popover shadow-surface">
            <Ellipsis size={12} />
          </span>
        ) : (
          <span className="flex items-center gap-1 text-success">
            <span className="size-1.5 rounded-full bg-success" />
            {t(($) => $.environments.state.running)}
          </span>
        )}
      </span>
      <span className="truncate pl-5.5 text-muted-foreground">{meta}</span>
    </div>
  )
}

interface TextLineProps {
  /** Each word is drawn as a bar of this width, in pixels. */
  words: readonly number[]
  /** Indices of the first and the last highlighted word. */
  selected?: readonly [number, number]
}

/**
 * The default `[1, 0]` is an empty range, as no index is at least 1 and at most 0, so nothing is
 * highlighted without `selected`. The space between words is padding and not a gap, so the
 * background of neighbouring selected words joins up.
 */
export const TextLine = ({ words, selected: [first, last] = [1, 0] }: TextLineProps) => (
  <span className="flex h-5 items-center">
    {words.map((width, index) => {
      // Both ends are included: `[1, 3]` selects the words at 1, 2 and 3.
      const isSelected = index >= first && index <= last
      return (
        <span key={index} className={cn('flex h-full items-center px-[3px]', isSelected && 'bg-brand/20')}>
          <Bar className={isSelected ? 'bg-foreground/70' : 'bg-muted-foreground/30'} style={{ width, height: 6 }} />
        </span>
      )
    })}
  </span>
)

interface InboxRowArtProps {
  /**
   * Widths of the two placeholder bars in pixels, not texts.
   */
  title: number
  detail: number
  agent?: boolean
  active?: boolean
}

/**
 * An active row shows snooze and archive buttons where the others show a dot. `RoundMark` is
 * declared further down, which works because it is read when the row renders, after the module has
 * been evaluated.
 */
export const InboxRowArt = ({ title, detail, agent, active }: InboxRowArtProps) => (
  <div className={cn('flex h-11 items-center gap-2.5 rounded-[6px] px-2', active && 'bg-accent')}>
    <RoundMark icon={agent ? Bot : undefined} className="size-5" />
    <span className="flex flex-1 flex-col gap-1.5">
      <Bar className="bg-foreground/70" style={{ width: title, height: 6 }} />
      <Bar className="bg-muted-foreground/35" style={{ width: detail, height: 6 }} />
    </span>
    {active ? (
      <span className="flex items-center gap-1 text-muted-foreground">
        <span className="flex size-6 items-center justify-center rounded-[5px] bg-brand-wash text-brand">
          <Clock size={13} />
        </span>
        <span className="flex size-6 items-center justify-center">
          <Archive size={13} />
        </span>
      </span>
    ) : (
      <span className="size-2 rounded-full bg-brand" />
    )}
  </div>
)

/** An avatar. Without an icon it stands for a person. */
const RoundMark = ({ icon: Icon, className }: { icon?: LucideIcon; className: string }) => (
  <span
    className={cn(
      'flex flex-none items-center justify-center rounded-full',
      Icon ? 'bg-brand-wash text-brand' : 'bg-muted-foreground/25',
      className,
    )}
  >
    {Icon && <Icon className="size-3/5" />}
  </span>
)

interface FolderTreeRowProps {
  icon: LucideIcon
  label: string
  className?: string
}

export const FolderTreeRow = ({ icon: Icon, label, className }: FolderTreeRowProps) => (
  <div className={cn('flex h-7 items-center gap-2 rounded-[6px] px-2', className)}>
    <Icon size={16} className="flex-none text-muted-foreground" />
    <span className="truncate">{label}</span>
  </div>
)

interface ActorChipArtProps {
  name: string
  squad: boolean
  selected?: boolean
}

/**
 * An actor is either a squad or a single agent here, so the mark gets an icon in both cases and
 * never falls back to the blank avatar of a person.
 */
export const ActorChipArt = ({ name, squad, selected }: ActorChipArtProps) => (
  <span
    className={cn(
      'flex h-6 items-center gap-1.5 rounded-full pr-2 pl-1 whitespace-nowrap',
      selected ? 'bg-surface-selected font-medium text-foreground' : 'text-muted-foreground',
    )}
  >
    <RoundMark icon={squad ? Users : Bot} className="size-4" />
    {name}
  </span>
)

/**
 * Children follow the name in the same flex row, so a child with `ml-auto` moves to the right end,
 * as the status in `ChatSteeringArt` does.
 */
export const AgentHead = ({ name, children }: { name: string; children?: ReactNode }) => (
  <span className="flex items-center gap-2">
    <RoundMark icon={Bot} className="size-5" />
    <span className="font-medium">{name}</span>
    {children}
  </span>
)
