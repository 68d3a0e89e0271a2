/*
 * Draws sample pull request summaries next to toolkit logos and app restriction notices. The
 * samples are parsed once when the module loads, so a field the schema refuses fails at import and
 * not while drawing. Restoring a restriction resolves at once and changes nothing.
 */
import { PullRequestSchema } from '@quorvel/core/api/endpoints/source-control.ts'
import { ComposioToolkitLogo } from '@quorvel/views/apps/composio-toolkit-logo.tsx'
import { SavedAppRestriction } from '@quorvel/views/apps/saved-app-restriction.tsx'
import { PullRequestInlineSummary } from '@quorvel/views/pull-requests/pull-request-inline-summary.tsx'

/**
 * Each entry names only the fields that set it apart. They are spread last, so an entry's own
 * state replaces 'open': the first becomes id '0', number 1271, 'merged', and the empty last one
 * id '11', number 1282, 'open'.
 */
const pullRequests = [
  { state: 'merged' },
  { state: 'closed' },
  { state: 'draft' },
  { checks_failed: 1, checks_total: 3 },
  { mergeable: 'conflicting' },
  { checks_rollup: 'pending', checks_passed: 2, checks_total: 5 },
  { merge_state_status: 'behind' },
  { merge_state_status: 'blocked' },
  { merge_state_status: 'clean' },
  { checks_rollup: 'success', checks_total: 4 },
  { snapshot_available: true },
  {},
].map((fields, index) => PullRequestSchema.parse({ id: `${index}`, number: 1271 + index, state: 'open', ...fields }))

/**
 * The SVG is percent-encoded because its quotes, spaces and angle brackets can't stand raw in a
 * URL.
 */
const logo = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 8 8"><circle cx="4" cy="4" r="4" fill="teal"/></svg>')}`

/** Components for connected apps and pull requests. */
export const AppsAndPullRequests = () => (
  <div className="flex flex-wrap items-start gap-10">
    <ul className="grid grid-cols-2 gap-x-6 gap-y-2 text-label font-normal">
      {pullRequests.map((pr) => (
        <li key={pr.id} className="flex">
          <PullRequestInlineSummary pr={pr} />
        </li>
      ))}
    </ul>
    <div className="flex w-110 flex-col gap-3">
      <div className="flex items-center gap-2">
        <ComposioToolkitLogo slug="calendar" name="Calendar" fallbackLogo={logo} />
        <ComposioToolkitLogo slug="mail" name="Mail" />
        <ComposioToolkitLogo slug="mail" name="Mail" className="size-5 text-caption" />
      </div>
      <SavedAppRestriction kind="catalog" onRestore={() => Promise.resolve()} />
      <SavedAppRestriction kind="account" onRestore={() => Promise.resolve()} />
      <SavedAppRestriction kind="agent" />
    </div>
  </div>
)
