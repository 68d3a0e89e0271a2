/*
 * Makes the issue actions available to its children, reusing those of an ancestor where they
 * exist.
 */
import type { ReactNode } from 'react'
import { IssueSurfaceActionsProvider, useIssueSurfaceActionsOptional } from '../surface/context/surface-actions.tsx'
import { useIssueSurfaceActions } from '../surface/controller/use-issue-surface-actions.ts'

/**
 * One shared object, so the hook gets the same reference on each render.
 */
const noDefaults = {}

/** Provides the actions that change issues, unless a surrounding issue list already does. */
export const IssueWritesProvider = ({ children }: { children: ReactNode }) =>
  useIssueSurfaceActionsOptional() ? children : <OwnWrites>{children}</OwnWrites>

/**
 * Separate so that the hook runs only when no ancestor provides the actions.
 */
const OwnWrites = ({ children }: { children: ReactNode }) => (
  <IssueSurfaceActionsProvider actions={useIssueSurfaceActions({ createDefaults: noDefaults }).actions}>
    {children}
  </IssueSurfaceActionsProvider>
)
