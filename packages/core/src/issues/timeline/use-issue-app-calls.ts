import { useQuery } from '@tanstack/react-query'
import { useCallback } from 'react'
import type { AppCall } from '../../api/endpoints/connected-apps.ts'
import { COMPOSIO_MCP_APPS_FLAG, useFeatureEnabled } from '../../config/feature-flags.ts'
import { appCatalogOptions, issueAppCallsOptions } from '../../connected-apps/queries.ts'
import { useWorkspaceId } from '../../platform/workspace-identity.ts'

const noCalls: readonly AppCall[] = []

/** Calls that agents made through connected apps for an issue, newest first. */
export function useIssueAppCalls(issueId: string) {
  const ws = useWorkspaceId()
  const isOn = useFeatureEnabled(COMPOSIO_MCP_APPS_FLAG, false)
  const { data } = useQuery({ ...issueAppCallsOptions(ws, issueId), enabled: isOn && ws !== '' && issueId !== '' })
  const calls = (isOn && data) || noCalls
  const { data: catalog } = useQuery({ ...appCatalogOptions(ws), enabled: isOn && ws !== '' && calls.length > 0 })
  const appName = useCallback((slug: string) => catalog?.apps.find((app) => app.slug === slug)?.name || slug, [catalog])
  return { calls, appName }
}
