/*
 * Turns the cached lists of members, agents, squads and plugins into one `ActorNames` object for
 * each workspace. The hook picks the reading for the current client and workspace and subscribes
 * the component to it. The reading derives its result from the query cache and the plugin flag,
 * and hands back the earlier object while nothing shown has changed.
 */
import { useQueryClient } from '@tanstack/react-query'
import { useSyncExternalStore } from 'react'
import { agentListOptions } from '../agents/agent-list.ts'
import { configStore } from '../config/config-store.ts'
import { featureFlagEnabled, PLUGINS_V1_FLAG } from '../config/feature-flags.ts'
import { useWorkspaceId } from '../platform/workspace-identity.ts'
import { squadListOptions } from '../squads/squad-list.ts'
import { memberListOptions } from '../workspace/members.ts'
import { pluginInstallationsOptions } from '../plugins/plugin-queries.ts'
import { actorNamesOf, directoriesOf, type ActorNames, type Directories } from './actor-names.ts'
import { createSharedReading, readingForEachWorkspace } from '../cache/shared-reading.ts'

const hasPlugins = () => featureFlagEnabled(configStore.getState().featureFlags, PLUGINS_V1_FLAG)

/** The names of a workspace's actors, computed once and shared by all components. */
const actorNamesReading = readingForEachWorkspace<ActorNames>((client, ws) => {
  const [members, agents, squads] = [memberListOptions(ws), agentListOptions(ws), squadListOptions(ws)]
  const plugins = pluginInstallationsOptions(ws)
  // The directories behind the latest result. They are passed back in, so that unchanged ones can
  // be reused.
  let held: Directories | undefined
  return createSharedReading({
    client,
    // The flag is checked on each call, so the plugin query can be switched on later.
    lists: () => [members, agents, squads, { ...plugins, enabled: ws !== '' && hasPlugins() }],
    follow: configStore.subscribe,
    derive(before) {
      // A list that hasn't loaded is undefined here and gives fallback names. With the flag off,
      // plugins that are still cached are ignored too.
      const next = directoriesOf(
        {
          members: client.getQueryData(members.queryKey),
          agents: client.getQueryData(agents.queryKey),
          squads: client.getQueryData(squads.queryKey),
          plugins: hasPlugins() ? client.getQueryData(plugins.queryKey)?.plugins : undefined,
        },
        held,
      )
      // Comparing identity is enough, because `directoriesOf` returns `held` itself if all four
      // directories are unchanged.
      if (before && next === held) return before
      held = next
      return actorNamesOf(next)
    },
  })
})

/**
 * Names, initials and avatars of the current workspace's actors. The result keeps its identity until one of them
 * changes.
 */
export function useActorName(): ActorNames {
  const { subscribe, getSnapshot } = actorNamesReading(useQueryClient(), useWorkspaceId())
  // React compares snapshots by identity, so a new object on every read would make components
  // render again without end.
  return useSyncExternalStore(subscribe, getSnapshot)
}
