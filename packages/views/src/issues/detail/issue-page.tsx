import type { useShownIssue } from '@quorvel/core/issues/refs/use-shown-issue.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Sheet, SheetContent, SheetTitle } from '@quorvel/ui/components/sheet.tsx'
import { useIsMobile } from '@quorvel/ui/hooks/use-is-mobile.ts'
import { useRef, useState } from 'react'
import { RightSidebarSplitView, useRightSidebarSplit } from '../../layout/right-sidebar/right-sidebar-split.tsx'
import { useRightSidebarShortcut } from '../../layout/right-sidebar/use-right-sidebar-shortcut.ts'
import { IssueContent } from './issue-content.tsx'
import type { IssueDetailProps } from './issue-detail.tsx'
import './issue-detail.css'
import { IssueFilesProvider } from './issue-files-provider.tsx'
import { IssueHeader } from './issue-header.tsx'
import { IssueSidebar } from './issue-sidebar.tsx'
import { ISSUE_LAYOUT_ID } from './page-styles.ts'
import { useUpdateIssueFields } from './use-update-issue-fields.ts'

export type IssuePageProps = Omit<IssueDetailProps, 'showBackLink'> &
  Pick<ReturnType<typeof useShownIssue>, 'isWhole' | 'loadFailed' | 'isRetrying' | 'retry'> & { issue: Issue }

export function IssuePage(props: IssuePageProps) {
  const isNarrow = useIsMobile()
  return (
    <IssueFilesProvider issue={props.issue}>
      {props.variant === 'peek' ? (
        <div className="issue-page flex h-full min-h-0 flex-col">
          <IssueHeader {...props} />
          <IssueContent {...props} />
        </div>
      ) : isNarrow ? (
        <NarrowPage {...props} />
      ) : (
        <WidePage {...props} />
      )}
    </IssueFilesProvider>
  )
}

function WidePage(props: IssuePageProps) {
  const page = useRef<HTMLDivElement>(null)
  const split = useRightSidebarSplit(props.layoutId ?? ISSUE_LAYOUT_ID, props.defaultSidebarOpen)
  useRightSidebarShortcut(page, split.toggle)
  const update = useUpdateIssueFields(props.issue)
  return (
    <div ref={page} className="issue-page flex h-full min-h-0 flex-col">
      <IssueHeader {...props} sidebar={split} />
      <RightSidebarSplitView split={split} sidebar={<IssueSidebar issue={props.issue} update={update} />}>
        <IssueContent {...props} />
      </RightSidebarSplitView>
    </div>
  )
}

function NarrowPage(props: IssuePageProps) {
  const { t } = useT('issues')
  const [open, setOpen] = useState(false)
  const page = useRef<HTMLDivElement>(null)
  const toggle = () => setOpen((isOpen) => !isOpen)
  useRightSidebarShortcut(page, toggle)
  const update = useUpdateIssueFields(props.issue)
  return (
    <div ref={page} className="issue-page flex h-full min-h-0 flex-col">
      <IssueHeader {...props} sidebar={{ open, toggle }} />
      <IssueContent {...props} />
      <Sheet open={open} onOpenChange={setOpen}>
        <SheetContent showCloseButton={false} className="w-80 overflow-y-auto py-2 [scrollbar-gutter:stable]">
          <SheetTitle className="sr-only">{t(($) => $.detail.section_properties)}</SheetTitle>
          <IssueSidebar issue={props.issue} update={update} />
        </SheetContent>
      </Sheet>
    </div>
  )
}
