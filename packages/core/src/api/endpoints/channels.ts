/*
 * Connects agents to messaging services and manages those connections. An installation comes about
 * either directly, by sending credentials to a register call, or through a begin call whose
 * session or login id the caller then polls. The responses of all platforms go through shared
 * schemas and readers, so changing one of these affects several platforms. Most readers replace an
 * unusable body with an empty or error value, so a resolved promise alone doesn't prove that a
 * connection exists.
 */
import { z } from 'zod'
import type { Http } from '../http.ts'
import { flag, lenient, listOf, maybe, number, record, text, textOrNull } from './fields.ts'
import { userRecord } from './session.ts'
import { callsOf, onlySet, orElse, orFail, orIfMissing } from './shapes.ts'

/** An agent's account in a messaging service. An empty id means that it isn't connected. */
export type ChannelInstallation = z.infer<typeof ChannelInstallationSchema>
/**
 * One schema serves every platform, so the fields in the platform groups below are only meaningful
 * for the platform named there. Only `id` is declared as a plain required string.
 */
export const ChannelInstallationSchema = record({
  id: z.string(),
  workspace_id: text,
  agent_id: text,
  /** "active" once it is usable. */
  status: text,
  /**
   * Lark: the app behind the bot, its region ("lark" outside of China), and the first message that the bot received.
   */
  app_id: text,
  region: text,
  first_message_received_at: textOrNull,
  /** Slack: the connected workspace, and the bot's user in it. */
  team_id: text,
  bot_user_id: text,
  /** Telegram: the bot's user name without the "@". */
  bot_username: text,
  /** WeCom: the bot's name. */
  bot_name: text,
})
/**
 * The register calls resolve with an empty id if the body is unusable, so callers must check `id`
 * before they treat the bot as connected.
 */
const installation = orElse(ChannelInstallationSchema, { id: '' })

export type ChannelInstallationList = z.infer<typeof ChannelInstallationListSchema>
const ChannelInstallationListSchema = record({
  /** Whether the server has the platform configured. */
  configured: flag,
  install_supported: flag,
  /** WeCom: a bot can also be connected by scanning a QR code. */
  scan_install_supported: flag,
  installations: z.array(ChannelInstallationSchema),
})
/**
 * A single installation without a string id invalidates the whole array, and the caller then gets
 * an empty list. An empty list therefore doesn't prove that nothing is connected.
 */
const installations = orElse(ChannelInstallationListSchema, { installations: [] })

export type DingTalkGroupBot = z.infer<typeof DingTalkGroupBotSchema>
const DingTalkGroupBotSchema = record({
  installation_id: text,
  bot_name: text,
  bot_identity_issue: text,
  last_active_at: textOrNull,
  mention_count: number,
})
export type DingTalkGroup = z.infer<typeof DingTalkGroupSchema>
/**
 * A group can contain several bots, each with its own installation_id, so a conversation id alone
 * doesn't identify one bot's entry.
 */
const DingTalkGroupSchema = record({
  conversation_id: z.string(),
  conversation_title: text,
  bots: listOf(DingTalkGroupBotSchema),
})
export type DingTalkGroupList = z.infer<typeof ListDingTalkGroupsResponseSchema>
export const ListDingTalkGroupsResponseSchema = record({
  groups: z.array(DingTalkGroupSchema),
  bot_identities: lenient(z.record(z.string(), DingTalkGroupBotSchema), {}),
  /** The number of groups of each installation that are omitted because they are inactive. */
  inactive_group_counts: lenient(z.record(z.string(), z.number()), {}),
  group_discovery_supported: flag,
  next_offset: maybe(z.number()),
})
/**
 * Parsed once when the module loads, which fills in the other fields, because orIfMissing gets a
 * finished result here. A new field that doesn't accept being absent would make this line throw
 * and the import fail. Both group lists pass this same object, so treat it as read-only.
 */
const EMPTY_LIST_DINGTALK_GROUPS_RESPONSE = ListDingTalkGroupsResponseSchema.parse({ groups: [] })
const groups = orElse(ListDingTalkGroupsResponseSchema, { groups: [] })

export interface DingTalkGroupSearch {
  activity?: 'inactive'
  installationId?: string
  offset?: number
  limit?: number
}

/**
 * Translates the search to the server's parameter names. offset and limit bypass onlySet, so an
 * offset of 0 stays in the query object: { installationId: 'a', offset: 0 } gives installation_id
 * 'a', offset 0 and an undefined limit.
 */
const dingTalkGroupSearch = ({ activity, installationId, offset, limit }: DingTalkGroupSearch) => ({
  ...onlySet({ activity, installation_id: installationId }),
  offset,
  limit,
})

/** A connection that a person completes by scanning a QR code, while the client polls its status. */
const scannedFields = {
  qr_code_url: maybe(z.string()),
  expires_in_seconds: maybe(z.number()),
  /** Each platform has its own minimum interval. */
  poll_interval_seconds: maybe(z.number()),
}
export type InstallSession = z.infer<typeof InstallSessionSchema>
/**
 * The scanned fields are optional both here and in the status schema, so a client has to accept a
 * QR code from either response and cope with neither having one.
 */
const InstallSessionSchema = record({ session_id: z.string(), status: text, ...scannedFields })
export type InstallStatus = z.infer<typeof InstallStatusSchema>
const InstallStatusSchema = record({
  status: z.string(),
  error_reason: maybe(z.string()),
  error_message: maybe(z.string()),
  ...scannedFields,
})
/**
 * An unusable response to a begin call looks like a failed installation with an empty session id.
 * Check the status before polling, because there is no session to ask about.
 */
const installSession = orElse(InstallSessionSchema, { session_id: '', status: 'error' })
/**
 * Unlike the begin call, a poll with an unusable body fails. The caller can thus tell an
 * unreadable answer from an installation whose status the server reports as an error.
 */
const installStatus = orFail(InstallStatusSchema, 'Invalid install status response')

/** A personal account that is being connected. */
export type WeixinLogin = z.infer<typeof WeixinLoginSchema>
export const WeixinLoginSchema = record({ id: z.string(), status: text, qr_code_url: text, expires_at: text })
/**
 * Used for both beginning and polling, so here an unreadable poll resolves with the status "error"
 * and an empty id instead of failing. Keep the login id from the first response for further polls
 * and for cancelling.
 */
const weixinLogin = orElse(WeixinLoginSchema, { id: '', status: 'error' })

export function channelsEndpoints(http: Http) {
  const { read, send } = callsOf(http)
  return {
    listDingTalkInstallations: (workspaceId: string) =>
      read('GET /api/workspaces/:workspaceId/dingtalk/installations', installations, { workspaceId }),
    listLarkInstallations: (workspaceId: string) =>
      read('GET /api/workspaces/:workspaceId/lark/installations', installations, { workspaceId }),
    listSlackInstallations: (workspaceId: string) =>
      read('GET /api/workspaces/:workspaceId/slack/installations', installations, { workspaceId }),
    listTelegramInstallations: (workspaceId: string) =>
      read('GET /api/workspaces/:workspaceId/telegram/installations', installations, { workspaceId }),
    listWecomInstallations: (workspaceId: string) =>
      read('GET /api/workspaces/:workspaceId/wecom/installations', installations, { workspaceId }),
    listWeixinInstallations: (workspaceId: string) =>
      read('GET /api/workspaces/:workspaceId/weixin/installations', installations, { workspaceId }),

    deleteDingTalkInstallation: (workspaceId: string, id: string) =>
      send('DELETE /api/workspaces/:workspaceId/dingtalk/installations/:id', { workspaceId, id }),
    deleteLarkInstallation: (workspaceId: string, id: string) =>
      send('DELETE /api/workspaces/:workspaceId/lark/installations/:id', { workspaceId, id }),
    deleteSlackInstallation: (workspaceId: string, id: string) =>
      send('DELETE /api/workspaces/:workspaceId/slack/installations/:id', { workspaceId, id }),
    deleteTelegramInstallation: (workspaceId: string, id: string) =>
      send('DELETE /api/workspaces/:workspaceId/telegram/installations/:id', { workspaceId, id }),
    deleteWecomInstallation: (workspaceId: string, id: string) =>
      send('DELETE /api/workspaces/:workspaceId/wecom/installations/:id', { workspaceId, id }),
    deleteWeixinInstallation: (workspaceId: string, id: string) =>
      send('DELETE /api/workspaces/:workspaceId/weixin/installations/:id', { workspaceId, id }),

    /** Returns an empty list if the member may not see the groups. */
    listDingTalkGroups: (workspaceId: string, params: DingTalkGroupSearch = {}) =>
      orIfMissing(
        read('GET /api/workspaces/:workspaceId/dingtalk/groups', groups, {
          workspaceId,
          query: dingTalkGroupSearch(params),
        }),
        EMPTY_LIST_DINGTALK_GROUPS_RESPONSE,
        [404, 403],
      ),

    // Passes no list of statuses, unlike the workspace's list, which names 404 and 403. Which
    // failures count as an empty list is left to the default of orIfMissing.
    listAgentDingTalkGroups: (agentId: string, params: DingTalkGroupSearch = {}) =>
      orIfMissing(
        read('GET /api/agents/:agentId/dingtalk/groups', groups, { agentId, query: dingTalkGroupSearch(params) }),
        EMPTY_LIST_DINGTALK_GROUPS_RESPONSE,
      ),

    // Needs both ids: the conversation names the group, and the installation names the bot whose
    // entry is removed.
    forgetDingTalkGroup: (workspaceId: string, installationId: string, conversationId: string) =>
      send('DELETE /api/workspaces/:workspaceId/dingtalk/installations/:installationId/groups/:conversationId', {
        workspaceId,
        installationId,
        conversationId,
      }),

    /** Connects an app that the person has created on the platform. */
    registerDingTalkBYO: (
      workspaceId: string,
      agentId: string,
      credentials: { client_id: string; client_secret: string },
    ) =>
      read('POST /api/workspaces/:workspaceId/dingtalk/install/byo', installation, {
        workspaceId,
        query: { agent_id: agentId },
        body: credentials,
      }),

    registerWecomBYO: (
      workspaceId: string,
      agentId: string,
      credentials: { bot_id: string; secret: string; bot_name?: string },
    ) =>
      read('POST /api/workspaces/:workspaceId/wecom/install/byo', installation, {
        workspaceId,
        query: { agent_id: agentId },
        body: credentials,
      }),

    // As in the other register calls, the agent's id goes into the query and the secrets only into
    // the body, which keeps them out of the URL.
    registerSlackBYO: (workspaceId: string, agentId: string, credentials: { bot_token: string; app_token: string }) =>
      read('POST /api/workspaces/:workspaceId/slack/install/byo', installation, {
        workspaceId,
        query: { agent_id: agentId },
        body: credentials,
      }),

    registerTelegramBot: (workspaceId: string, agentId: string, credentials: { bot_token: string }) =>
      read('POST /api/workspaces/:workspaceId/telegram/install', installation, {
        workspaceId,
        query: { agent_id: agentId },
        body: credentials,
      }),

    // The session_id in the result is the sessionId for getLarkInstallStatus.
    beginLarkInstall: (workspaceId: string, agentId: string, region: 'lark' | 'feishu') =>
      read('POST /api/workspaces/:workspaceId/lark/install/begin', installSession, {
        workspaceId,
        query: { agent_id: agentId },
        body: { region },
      }),

    getLarkInstallStatus: (workspaceId: string, sessionId: string) =>
      read('GET /api/workspaces/:workspaceId/lark/install/:sessionId', installStatus, { workspaceId, sessionId }),

    /** The caller creates a new key for each attempt, so that a request that arrives twice starts one installation. */
    beginWecomInstall: (workspaceId: string, agentId: string, idempotencyKey: string) =>
      read('POST /api/workspaces/:workspaceId/wecom/install/begin', installSession, {
        workspaceId,
        query: { agent_id: agentId },
        headers: { 'Idempotency-Key': idempotencyKey },
      }),

    getWecomInstallStatus: (workspaceId: string, sessionId: string) =>
      read('GET /api/workspaces/:workspaceId/wecom/install/:sessionId', installStatus, { workspaceId, sessionId }),

    beginWeixinLogin: (workspaceId: string, agentId: string) =>
      read('POST /api/workspaces/:workspaceId/weixin/logins', weixinLogin, {
        workspaceId,
        query: { agent_id: agentId },
      }),

    // A POST, because each poll can also deliver a verification code. Without one, `verify_code`
    // is still sent, as an empty string. The signal only aborts this request; cancelWeixinLogin is
    // the call that ends the login on the server.
    pollWeixinLogin: (workspaceId: string, loginId: string, verifyCode = '', signal?: AbortSignal) =>
      read('POST /api/workspaces/:workspaceId/weixin/logins/:loginId/poll', weixinLogin, {
        workspaceId,
        loginId,
        body: { verify_code: verifyCode },
        signal,
      }),

    cancelWeixinLogin: (workspaceId: string, loginId: string) =>
      send('DELETE /api/workspaces/:workspaceId/weixin/logins/:loginId', { workspaceId, loginId }),

    /** Links the person's account on the platform to their account here. */
    redeemDingTalkBindingToken: (token: string) =>
      read('POST /api/dingtalk/binding/redeem', binding, { body: { token } }),

    redeemTelegramBindingToken: (token: string) =>
      read('POST /api/telegram/binding/redeem', binding, { body: { token } }),

    // Returns the user record, not a binding, so the caller can update its copy of the user
    // directly.
    unbindDingTalk: () => read('DELETE /api/me/dingtalk', userRecord),
  }
}

/**
 * No field is read from the response, so success shows only in the promise resolving. The constant
 * may stand below the function that uses it because the redeem calls read it when they are called,
 * after the module has loaded. Using it while channelsEndpoints is being declared or at the top of
 * the module would throw.
 */
const binding = orElse(record({}), {})
