import { useT } from '@quorvel/core/lib/use-t.ts'
import type { IssueSidebarSection } from './sidebar-sections.ts'

export function useIssueSidebarSectionLabels(): Record<IssueSidebarSection, string> {
  const { t } = useT('issues')
  return {
    properties: t(($) => $.detail.section_properties),
    quick_actions: t(($) => $.detail.section_quick_actions),
    wakeups: t(($) => $.wakeups.title),
    plugins: t(($) => $.plugins.panels),
    parent: t(($) => $.detail.section_parent_issue),
    relations: t(($) => $.relations.title),
    pull_requests: t(($) => $.detail.section_pull_requests),
    environments: t(($) => $.environments.section_title),
    deliverables: t(($) => $.deliverables.section_title),
    apps: t(($) => $.app_calls.section_title),
    execution_log: t(($) => $.execution_log.section),
    metadata: t(($) => $.detail.section_metadata),
  }
}
