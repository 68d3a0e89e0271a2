import { z } from 'zod'
import { anyRecord, maybe, record, word } from '../api/endpoints/fields.ts'

const text = maybe(z.string())
const flag = maybe(z.boolean())

export type DaemonSetupTarget = 'self_host' | 'cloud' | 'unknown'

/** The server's announced configuration. Servers omit what they don't know. */
export type ServerConfig = z.input<typeof ServerConfigSchema>
export const ServerConfigSchema = record({
  attachment_public_url: text,
  cdn_domain: text,
  cdn_signed: flag,
  allow_signup: flag,
  google_client_id: text,
  oidc_enabled: flag,
  dingtalk_client_id: text,
  dingtalk_authorize_url: text,
  dingtalk_redirect_uri: text,
  dingtalk_scope: text,
  workspace_creation_disabled: flag,
  vcs_integration_available: flag,
  daemon_server_url: text,
  daemon_app_url: text,
  daemon_setup_target: maybe(word<DaemonSetupTarget>()),
  feature_flags: anyRecord,
  server_version: text,
  local_worktree_supported: flag,
  webhook_payload_conditions_supported: flag,
  agent_conversation_starters_supported: flag,
  issue_create_properties_supported: flag,
  comment_delete_keep_replies_supported: flag,
  theme_store_enabled: flag,
  /** Host names, with a port if needed. */
  skill_sources: maybe(record({ clawhub: text, skills_sh: text, github: text, skillhub: text })),
  /** The product's public repository, and the URL for its number of stars. */
  repository_url: text,
  repository_stars_url: text,
  posthog_key: text,
  posthog_host: text,
  analytics_environment: text,
})
