/*
 * Translates a pull request's verdict into what its pill displays, without rendering anything. The
 * switch covers one kind of verdict per case, and `VerdictPill` turns the resulting tone into
 * classes and the icon into an element. States that also have a row icon take it from the shared
 * table, so that both places show the same symbol.
 */
import type { Lookup } from '@quorvel/core/lib/use-t.ts'
import type { PullRequestVerdict } from '@quorvel/core/source-control/pull-request-verdict.ts'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { Circle, CircleCheck, CircleSlash, CircleX, TriangleAlert } from 'lucide-react'
import type { ComponentType } from 'react'
import { PULL_REQUEST_STATE_ICON } from './state-icons.ts'

export interface VerdictPillModel {
  /**
   * Must accept a class name, through which the pill sets the icon's size and stops its animation.
   */
  icon: ComponentType<{ className?: string }>
  /**
   * `VerdictPill` has a record with classes for every tone, so a tone added here doesn't compile
   * until it gets an entry there.
   */
  tone: 'red' | 'amber' | 'green' | 'violet' | 'muted'
  label: string
  /** The text of the tooltip. */
  title?: string
  /** Whether the icon spins. */
  spin?: boolean
}

/**
 * Returns the label, icon and colour for a verdict. Undefined for an unknown one. `t` must belong to the namespace
 * "issues".
 */
export function getVerdictPill(verdict: PullRequestVerdict, t: Lookup): VerdictPillModel | undefined {
  switch (verdict.kind) {
    case 'merged':
      return {
        icon: PULL_REQUEST_STATE_ICON.merged.Icon,
        tone: 'violet',
        label: t(($) => $.detail.pull_request_state_merged),
      }
    case 'closed':
      return {
        icon: PULL_REQUEST_STATE_ICON.closed.Icon,
        tone: 'muted',
        label: t(($) => $.detail.pull_request_state_closed),
      }
    // One failed check of three reads "1/3 failed" in English. The names of the checks aren't used
    // here; the row lists them separately.
    case 'failed': {
      const { failed, total } = verdict
      return {
        icon: CircleX,
        tone: 'red',
        label: t(($) => $.detail.pull_request_checks_failed_count, { failed, total }),
      }
    }
    case 'conflicting':
      return {
        icon: TriangleAlert,
        tone: 'amber',
        label: t(($) => $.detail.pull_request_verdict_conflicting),
        title: t(($) => $.detail.pull_request_merge_conflicting),
      }
    // The label is built from numbers alone and needs no translation: two passed checks of five
    // give "2/5". The tooltip spells it out and adds how many are running.
    case 'running': {
      const { passed, total, running } = verdict
      return {
        icon: Spinner,
        tone: 'amber',
        label: `${passed}/${total}`,
        title: t(($) => $.detail.pull_request_checks_running, { passed, total, running }),
        spin: true,
      }
    }
    case 'behind':
      return { icon: CircleSlash, tone: 'muted', label: t(($) => $.detail.pull_request_merge_behind) }
    case 'blocked':
      return { icon: CircleSlash, tone: 'muted', label: t(($) => $.detail.pull_request_merge_blocked) }
    case 'draft':
      return {
        icon: PULL_REQUEST_STATE_ICON.draft.Icon,
        tone: 'muted',
        label: t(($) => $.detail.pull_request_state_draft),
      }
    case 'ready':
      return {
        icon: CircleCheck,
        tone: 'green',
        label: t(($) => $.detail.pull_request_verdict_ready),
        title: t(($) => $.detail.pull_request_merge_ready),
      }
    // Differs from "ready" in its texts only; icon and tone are the same.
    case 'passed':
      return {
        icon: CircleCheck,
        tone: 'green',
        label: t(($) => $.detail.pull_request_verdict_passed),
        title: t(($) => $.detail.pull_request_checks_all_passed, { total: verdict.total }),
      }
    case 'no_checks':
      return { icon: Circle, tone: 'muted', label: t(($) => $.detail.pull_request_checks_none) }
    // Callers must handle this by leaving out the pill.
    default:
      return undefined
  }
}
