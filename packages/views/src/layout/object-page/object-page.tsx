import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Sheet, SheetContent, SheetTitle } from '@quorvel/ui/components/sheet.tsx'
import { giveRef } from '@quorvel/ui/lib/give-ref.ts'
import { useCallback, useRef, useState, type ReactNode, type Ref } from 'react'
import { useRestoredScrollRef } from '../../platform/scroll-restoration.tsx'
import { BreadcrumbHeader, type BreadcrumbSegment } from '../breadcrumb-header.tsx'
import { RightSidebarSplitView, useRightSidebarSplit } from '../right-sidebar/right-sidebar-split.tsx'
import { RightSidebarToggle } from '../right-sidebar/right-sidebar-toggle.tsx'
import { useIsNarrowPage } from '../right-sidebar/use-is-narrow-page.ts'
import { useRightSidebarShortcut } from '../right-sidebar/use-right-sidebar-shortcut.ts'

export const OBJECT_PAGE_SCROLL_KEY = 'object-page'

interface ObjectPageBaseProps {
  /** The type of object in one word, such as "runtime". */
  type: string
  /** The ancestors of the object for the breadcrumb, outermost first. */
  segments: readonly BreadcrumbSegment[]
  /** The object's name, or a placeholder while it loads. */
  leaf: ReactNode
  /** Buttons at the end of the header. */
  actions?: ReactNode
  /** The content of the page, normally an `ObjectPageColumn` with `ObjectSection`s. */
  children: ReactNode
  /** A ref to the scroll container. */
  scrollRef?: Ref<HTMLElement>
}

interface ObjectPageWithPanelProps extends ObjectPageBaseProps {
  /** The properties, which are shown next to the content. */
  panel: ReactNode
  /** The key under which the widths of content and panel are stored. Use one for each type of page. */
  layoutId: string
}

export type ObjectPageProps =
  | ObjectPageWithPanelProps
  | (ObjectPageBaseProps & { panel?: undefined; layoutId?: string })

/** The page of an object that is opened from a list, with a breadcrumb, sections and an optional properties panel. */
export const ObjectPage = (props: ObjectPageProps) =>
  props.panel === undefined ? <PageWithoutPanel {...props} /> : <PageWithPanel {...props} />

const pageClass = 'flex size-full min-h-0 min-w-0 flex-col'

const PageWithoutPanel = ({ type, segments, leaf, actions, children, scrollRef }: ObjectPageBaseProps) => (
  <div data-qv="object-page" data-type={type} className={pageClass}>
    <BreadcrumbHeader segments={segments} leaf={<Leaf>{leaf}</Leaf>} actions={actions} />
    <ObjectPageBody scrollRef={scrollRef}>{children}</ObjectPageBody>
  </div>
)

const PageWithPanel = ({
  type,
  segments,
  leaf,
  actions,
  panel,
  layoutId,
  children,
  scrollRef,
}: ObjectPageWithPanelProps) => (
  <ObjectPageFrame
    type={type}
    layoutId={layoutId}
    panel={panel}
    header={(panelToggle) => (
      <BreadcrumbHeader
        segments={segments}
        leaf={<Leaf>{leaf}</Leaf>}
        actions={
          <>
            {actions}
            {panelToggle}
          </>
        }
      />
    )}
  >
    <ObjectPageBody scrollRef={scrollRef}>{children}</ObjectPageBody>
  </ObjectPageFrame>
)

interface ObjectPageFrameProps extends Pick<ObjectPageWithPanelProps, 'type' | 'panel' | 'layoutId' | 'children'> {
  /** Renders the header. `panelToggle` is the button that shows and hides the panel. */
  header: (panelToggle: ReactNode) => ReactNode
}

/**
 * A page with a side panel, which moves above the content if the page is narrow. For pages that render their own
 * header.
 */
export function ObjectPageFrame({ type, layoutId, panel, header, children }: ObjectPageFrameProps) {
  const { t } = useT('layout')
  const page = useRef<HTMLDivElement>(null)
  const split = useRightSidebarSplit(layoutId, true, 300)
  const isNarrow = useIsNarrowPage(page)
  const [isSheetOpen, setSheetOpen] = useState(false)
  const [wasNarrow, setWasNarrow] = useState(isNarrow)
  if (wasNarrow !== isNarrow) {
    setWasNarrow(isNarrow)
    setSheetOpen(false)
  }
  const sidebar = isNarrow
    ? { open: isSheetOpen, toggle: () => setSheetOpen((isOpen) => !isOpen) }
    : { open: split.open, toggle: split.toggle }
  useRightSidebarShortcut(page, sidebar.toggle)
  return (
    <div ref={page} data-qv="object-page" data-type={type} className={pageClass}>
      {header(<RightSidebarToggle {...sidebar} />)}
      <RightSidebarSplitView split={split} sidebar={isNarrow ? undefined : panel}>
        {children}
      </RightSidebarSplitView>
      {isNarrow && (
        <Sheet open={isSheetOpen} isChanged={false} onOpenChange={setSheetOpen}>
          <SheetContent showCloseButton={false} className="w-75 gap-0 overflow-y-auto py-2">
            <SheetTitle className="sr-only">{t(($) => $.object_page.properties)}</SheetTitle>
            {panel}
          </SheetContent>
        </Sheet>
      )}
    </div>
  )
}

const Leaf = ({ children }: { children: ReactNode }) => (
  <span aria-current="page" className="truncate font-medium">
    {children}
  </span>
)

/** The scroll container with the page's content. */
export function ObjectPageBody({ scrollRef, children }: Pick<ObjectPageBaseProps, 'scrollRef' | 'children'>) {
  const restore = useRestoredScrollRef(OBJECT_PAGE_SCROLL_KEY)
  const attach = useCallback(
    (element: HTMLElement | null) => {
      const release = giveRef(scrollRef, element)
      restore(element)
      return () => {
        release()
        restore(null)
      }
    },
    [scrollRef, restore],
  )
  return (
    <div
      ref={attach}
      data-tab-scroll-root={OBJECT_PAGE_SCROLL_KEY}
      className="min-h-0 flex-1 scroll-pb-16 overflow-x-hidden overflow-y-auto [scrollbar-gutter:stable]"
    >
      {children}
    </div>
  )
}

/** The centred column for the page's sections. Its width is limited so that lines stay readable. */
export const ObjectPageColumn = ({ className, children }: { className?: string; children: ReactNode }) => (
  <div className={cn('mx-auto flex w-full max-w-180 flex-col gap-7 px-6 pt-7 pb-16', className)}>{children}</div>
)
