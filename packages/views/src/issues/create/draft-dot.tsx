import { useIssueDraftStore } from '@quorvel/core/drafts/issue-draft-store.ts'

/** A dot on a button that opens an unsaved draft. Render it inside an element with a CSS position. */
export const DraftDot = () =>
  useIssueDraftStore((state) => state.hasDraft()) && (
    <span
      aria-hidden
      data-slot="draft-dot"
      className="absolute top-2 right-2 size-1.5 rounded-full bg-brand ring-2 ring-app-shell"
    />
  )
