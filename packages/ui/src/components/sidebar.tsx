import { clamp } from '@quorvel/core/lib/clamp.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { PanelLeft } from 'lucide-react'
import {
  createContext,
  use,
  useCallback,
  useEffectEvent,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  type ComponentProps,
  type CSSProperties,
} from 'react'
import { useIsMobile } from '../hooks/use-is-mobile.ts'
import { useMediaQuery } from '../hooks/use-media-query.ts'
import { useStoredWidth } from '../hooks/use-stored-width.ts'
import { IconButton, type IconButtonProps } from './icon-button.tsx'

export const SIDEBAR_WIDTH_STORAGE_KEY = 'quorvel_sidebar_width'
export const SIDEBAR_WIDTH_DEFAULT = 264
/** The initial width, which themes can set. It is used until the person resizes the sidebar. */
export const SIDEBAR_WIDTH_THEMED = `var(--nav-panel-width, ${SIDEBAR_WIDTH_DEFAULT}px)`
export const SIDEBAR_WIDTH_ICON = '3.5rem'
export const LIST_COLUMN_WIDTH_STORAGE_KEY = 'quorvel_list_column_width'
export const LIST_COLUMN_WIDTH_DEFAULT = 344
/** The sidebar is collapsed automatically while the window is narrower than this. */
const SIDEBAR_AUTO_COLLAPSE_QUERY = '(width < 60rem)'

const clampBetween = (least: number, most: number) => (width: number) =>
  Math.round(clamp(Number.isNaN(width) ? least : width, least, most))
export const clampSidebarWidth = clampBetween(208, 400)
export const clampListColumnWidth = clampBetween(264, 520)

export interface SidebarState {
  state: 'expanded' | 'collapsed'
  /** Whether the navigation column is open. The compact layout uses a sheet instead. */
  open: boolean
  setOpen: (open: boolean | ((open: boolean) => boolean)) => void
  isCompact: boolean
  openMobile: boolean
  setOpenMobile: (open: boolean) => void
  toggleSidebar: () => void
  hasExternalTrigger: boolean
}

export interface SidebarResize {
  commitWidth: (px: number) => void
  commitListWidth: (px: number) => void
}

const SidebarContext = createContext<SidebarState | null>(null)
// A separate context, so that resize handles don't rerender when the column opens.
const SidebarResizeContext = createContext<SidebarResize | null>(null)

export const useSidebarSafe = (): SidebarState | null => use(SidebarContext)

function needed<Value>(value: Value | null): Value {
  if (value === null) throw new Error('This part of the navigation stands outside <SidebarProvider>.')
  return value
}
export const useSidebar = (): SidebarState => needed(use(SidebarContext))
export const useSidebarResize = (): SidebarResize => needed(use(SidebarResizeContext))

export interface SidebarProviderProps extends ComponentProps<'div'> {
  defaultOpen?: boolean
  /** Whether the column is open. Pass it together with `onOpenChange` to control the state from outside. */
  open?: boolean
  onOpenChange?: (open: boolean) => void
  hasExternalTrigger?: boolean
}

/** Stores whether the navigation column is open, and the widths of the left columns. */
export function SidebarProvider({
  defaultOpen = true,
  open: openProp,
  onOpenChange,
  hasExternalTrigger = false,
  className,
  style,
  ...props
}: SidebarProviderProps) {
  const isCompact = useIsMobile()
  const [openMobile, setOpenMobile] = useState(false)
  const [ownOpen, setOwnOpen] = useState(defaultOpen)
  const open = openProp ?? ownOpen
  const [width, commitWidth, isWidthStored] = useStoredWidth(
    SIDEBAR_WIDTH_STORAGE_KEY,
    SIDEBAR_WIDTH_DEFAULT,
    clampSidebarWidth,
  )
  const [listWidth, commitListWidth] = useStoredWidth(
    LIST_COLUMN_WIDTH_STORAGE_KEY,
    LIST_COLUMN_WIDTH_DEFAULT,
    clampListColumnWidth,
  )

  const setOpen = useCallback<SidebarState['setOpen']>(
    (value) => {
      const next = typeof value === 'function' ? value(open) : value
      if (onOpenChange) onOpenChange(next)
      else setOwnOpen(next)
    },
    [open, onOpenChange],
  )
  useCollapseWhileNarrow(open, setOpen)

  const state = useMemo<SidebarState>(
    () => ({
      state: open ? 'expanded' : 'collapsed',
      open,
      setOpen,
      isCompact,
      openMobile,
      setOpenMobile,
      toggleSidebar: () => (isCompact ? setOpenMobile((isOpen) => !isOpen) : setOpen((isOpen) => !isOpen)),
      hasExternalTrigger,
    }),
    [open, setOpen, isCompact, openMobile, hasExternalTrigger],
  )
  const resize = useMemo(() => ({ commitWidth, commitListWidth }), [commitWidth, commitListWidth])
  const widths = {
    '--sidebar-width': isWidthStored ? `${width}px` : SIDEBAR_WIDTH_THEMED,
    '--list-column-width': `${listWidth}px`,
    '--sidebar-width-icon': SIDEBAR_WIDTH_ICON,
  } as CSSProperties
  return (
    <SidebarContext value={state}>
      <SidebarResizeContext value={resize}>
        <div
          data-slot="sidebar-wrapper"
          className={cn('flex min-h-svh w-full', className)}
          style={{ ...widths, ...style }}
          {...props}
        />
      </SidebarResizeContext>
    </SidebarContext>
  )
}

/** Closes the column in a narrow window, and restores its previous state when the window becomes wide again. */
function useCollapseWhileNarrow(open: boolean, setOpen: SidebarState['setOpen']): void {
  const isNarrow = useMediaQuery(SIDEBAR_AUTO_COLLAPSE_QUERY)
  const before = useRef<boolean>(undefined)
  const follow = useEffectEvent((narrow: boolean) => {
    if (narrow && before.current === undefined) {
      before.current = open
      setOpen(false)
    } else if (!narrow && before.current !== undefined) {
      setOpen(before.current)
      before.current = undefined
    }
  })
  // A layout effect, so that a window which starts narrow never shows the column.
  useLayoutEffect(() => follow(isNarrow), [isNarrow])
}

export interface SidebarTriggerProps extends Omit<IconButtonProps, 'label'> {}

export function SidebarTrigger({ onClick, ...props }: SidebarTriggerProps) {
  const { t } = useT('ui')
  const { toggleSidebar } = useSidebar()
  return (
    <IconButton
      label={t(($) => $.toggle_sidebar)}
      tooltipSide="bottom"
      data-sidebar="trigger"
      onClick={(event) => {
        onClick?.(event)
        if (!event.defaultPrevented) toggleSidebar()
      }}
      {...props}
    >
      <PanelLeft />
    </IconButton>
  )
}
