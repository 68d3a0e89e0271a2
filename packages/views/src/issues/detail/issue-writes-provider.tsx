import type { ReactNode } from 'react'
import { IssueSurfaceActionsProvider, useIssueSurfaceActionsOptional } from '../surface/context/surface-actions.tsx'
import { useIssueSurfaceActions } from '../surface/controller/use-issue-surface-actions.ts'

const noDefaults = {}

/** Lets everything on an issue's page change issues, as on a page of issues. Inside of one, that page does it. */
export const IssueWritesProvider = ({ children }: { children: ReactNode }) =>
  useIssueSurfaceActionsOptional() ? children : <OwnWrites>{children}</OwnWrites>

const OwnWrites = ({ children }: { children: ReactNode }) => (
  <IssueSurfaceActionsProvider actions={useIssueSurfaceActions({ createDefaults: noDefaults }).actions}>
    {children}
  </IssueSurfaceActionsProvider>
)
