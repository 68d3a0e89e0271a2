import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { useViewingTimezone } from '@quorvel/core/auth/use-viewing-timezone.ts'
import { useStatusLabel } from '@quorvel/core/issue-statuses/use-status-label.ts'
import { labelListOptions } from '@quorvel/core/labels/label-queries.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { propertyListOptions } from '@quorvel/core/properties/property-list.ts'
import { useDescribeSchedule } from '@quorvel/core/schedules/describe-schedule.ts'
import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { createWakeupText, type ConditionNames, type WakeupText } from './wakeup-text.ts'

/** Looks up names for conditions. Labels and properties are undefined until their lists have loaded. */
export function useConditionNames(): ConditionNames {
  const ws = useWorkspaceId()
  const status = useStatusLabel(ws)
  const { getActorName } = useActorName()
  const { data: labels } = useQuery(labelListOptions(ws))
  const { data: properties } = useQuery(propertyListOptions(ws))
  return useMemo(
    () => ({
      status,
      label: (id) => labels?.find((label) => label.id === id)?.name,
      property: (id) => properties?.find((property) => property.id === id),
      actor: getActorName,
    }),
    [status, getActorName, labels, properties],
  )
}

/** The result is memoised, so a page can call this once and pass it to its rows. */
export function useWakeupText(): WakeupText {
  const { t } = useT('issues')
  const locale = useLocale()
  const timeZone = useViewingTimezone()
  const names = useConditionNames()
  const describeSchedule = useDescribeSchedule()
  return useMemo(
    () => createWakeupText({ t, locale, timeZone, names, describeSchedule }),
    [t, locale, timeZone, names, describeSchedule],
  )
}
