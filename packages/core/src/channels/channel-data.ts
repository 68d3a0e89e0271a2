/*
 * Gives six messaging platforms one way to list and delete their bots, and reads an agent's
 * DingTalk groups. The exported functions take a channel and pick its API calls from one table.
 * Both queries rely on `withoutEvents` to stay current. Deleting only sends the request and
 * changes no cache entry here, so refreshing the list is up to the caller.
 */
import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import type { ChannelInstallation, ChannelInstallationList } from '../api/endpoints/channels.ts'
import { withoutEvents } from '../cache/without-events.ts'
import { channelKeys, dingtalkKeys } from './channel-keys.ts'
import type { ChannelKey } from './messaging-channels.ts'

interface ChannelCalls {
  list: (ws: string) => Promise<ChannelInstallationList>
  remove: (ws: string, installationId: string) => Promise<void>
}

/**
 * The `Record` type makes a channel without an entry a compile error. The arrow functions keep
 * `api` as `this` in its methods.
 */
const calls: Record<ChannelKey, ChannelCalls> = {
  lark: {
    list: (ws) => api.listLarkInstallations(ws),
    remove: (ws, id) => api.deleteLarkInstallation(ws, id),
  },
  slack: {
    list: (ws) => api.listSlackInstallations(ws),
    remove: (ws, id) => api.deleteSlackInstallation(ws, id),
  },
  dingtalk: {
    list: (ws) => api.listDingTalkInstallations(ws),
    remove: (ws, id) => api.deleteDingTalkInstallation(ws, id),
  },
  wecom: {
    list: (ws) => api.listWecomInstallations(ws),
    remove: (ws, id) => api.deleteWecomInstallation(ws, id),
  },
  telegram: {
    list: (ws) => api.listTelegramInstallations(ws),
    remove: (ws, id) => api.deleteTelegramInstallation(ws, id),
  },
  weixin: {
    list: (ws) => api.listWeixinInstallations(ws),
    remove: (ws, id) => api.deleteWeixinInstallation(ws, id),
  },
}

/** A channel's bots in a workspace, and whether the server has the platform set up. */
export const channelInstallationsOptions = (channel: ChannelKey, ws: string) =>
  queryOptions({
    queryKey: channelKeys.installations(ws, channel),
    // The channel is looked up when the query runs, not when its options are created.
    queryFn: () => calls[channel].list(ws),
    enabled: ws !== '',
    ...withoutEvents,
  })

/**
 * Takes the workspace from the installation itself, so the two ids can't come from different
 * workspaces.
 */
export const deleteChannelInstallation = (channel: ChannelKey, { workspace_id, id }: ChannelInstallation) =>
  calls[channel].remove(workspace_id, id)

/** The group chats in which an agent's DingTalk bots have been active lately. */
export const dingtalkAgentGroupsOptions = (ws: string, agentId: string) =>
  queryOptions({
    queryKey: dingtalkKeys.agentGroups(ws, agentId),
    // The request carries only the agent. `ws` places the entry under its workspace's keys.
    queryFn: () => api.listAgentDingTalkGroups(agentId),
    enabled: ws !== '' && agentId !== '',
    ...withoutEvents,
  })
