import { useStore } from 'zustand'
import { createStore } from 'zustand/vanilla'
import { QUORVEL_GITHUB_STARS_URL, QUORVEL_GITHUB_URL } from '../repository/repository-stars.ts'
import { normalizeCommandURL } from './command-url.ts'
import type { DaemonSetupTarget, ServerConfig } from './server-config.ts'

interface CdnConfig {
  cdnDomain: string
  /** Whether the CDN's URLs are signed. Signed URLs expire, so they can't be cached. */
  cdnSigned: boolean
}

interface AuthConfig {
  /** Whether people can create an account themselves. Undefined if the server doesn't announce it. */
  allowSignup: boolean | undefined
  googleClientId: string
  oidcEnabled: boolean
  dingTalkClientId: string
  dingTalkAuthorizeUrl: string
  dingTalkRedirectUri: string
  dingTalkScope: string
  workspaceCreationDisabled: boolean
  vcsIntegrationAvailable: boolean
}

interface DaemonConfig {
  daemonServerUrl: string
  daemonAppUrl: string
  daemonSetupTarget: DaemonSetupTarget
}

/** Features that older servers lack, with the field that announces each. Anything but `true` counts as missing. */
const capabilityFields = {
  localWorktreeSupported: 'local_worktree_supported',
  webhookPayloadConditionsSupported: 'webhook_payload_conditions_supported',
  agentConversationStartersSupported: 'agent_conversation_starters_supported',
  issueCreatePropertiesSupported: 'issue_create_properties_supported',
  commentDeleteKeepRepliesSupported: 'comment_delete_keep_replies_supported',
  themeStoreEnabled: 'theme_store_enabled',
} as const satisfies Record<string, keyof ServerConfig>

type Capability = keyof typeof capabilityFields
type Capabilities = Record<Capability, boolean>

const capabilitiesIn = (config: ServerConfig): Capabilities =>
  Object.fromEntries(
    Object.entries(capabilityFields).map(([name, field]) => [name, config[field] === true]),
  ) as Capabilities

/** Sources for skill imports, with the host of each. */
export interface SkillSources {
  clawhub?: string | undefined
  skills_sh?: string | undefined
  github?: string | undefined
  /** Self-hosted, so the host includes a port. */
  skillhub?: string | undefined
}

interface ConfigValues extends CdnConfig, AuthConfig, DaemonConfig, Capabilities {
  attachmentPublicUrl: string
  daemonConfigStatus: 'loading' | 'ready' | 'error'
  featureFlags: Record<string, unknown>
  serverVersion: string
  skillSources: SkillSources
  /** The product's public repository. */
  repositoryUrl: string
  /** This URL returns the repository's record, which contains its `stargazers_count`. Empty if the server announces none. */
  repositoryStarsUrl: string
}

type CapabilitySetters = { [Name in Capability as `set${Capitalize<Name>}`]: (announced: unknown) => void }

interface ConfigSetters extends CapabilitySetters {
  setAttachmentPublicUrl(url?: string): void
  setCdnConfig(config: Pick<CdnConfig, 'cdnDomain'> & Partial<CdnConfig>): void
  setAuthConfig(config: Pick<AuthConfig, 'allowSignup'> & Partial<AuthConfig>): void
  setDaemonConfig(config: Partial<DaemonConfig>): void
  setDaemonConfigStatus(status: ConfigValues['daemonConfigStatus']): void
  setFeatureFlags(flags?: Record<string, unknown>): void
  setServerVersion(version?: string): void
}

export type ConfigState = ConfigValues & ConfigSetters

const authDefaults: AuthConfig = {
  allowSignup: true,
  googleClientId: '',
  oidcEnabled: false,
  dingTalkClientId: '',
  dingTalkAuthorizeUrl: '',
  dingTalkRedirectUri: '',
  dingTalkScope: '',
  workspaceCreationDisabled: false,
  vcsIntegrationAvailable: false,
}
const defaultSkillSources: SkillSources = { github: 'github.com' }
const defaultRepository = { repositoryUrl: QUORVEL_GITHUB_URL, repositoryStarsUrl: QUORVEL_GITHUB_STARS_URL }
const daemonDefaults: DaemonConfig = { daemonServerUrl: '', daemonAppUrl: '', daemonSetupTarget: 'unknown' }

const settersOf = (set: (values: Partial<ConfigValues>) => void): ConfigSetters => ({
  setAttachmentPublicUrl: (attachmentPublicUrl = '') => set({ attachmentPublicUrl }),
  setCdnConfig: ({ cdnDomain, cdnSigned = false }) => set({ cdnDomain, cdnSigned }),
  setAuthConfig: ({ allowSignup, ...config }) => set({ ...authDefaults, ...given(config), allowSignup }),
  setDaemonConfig: (config) => set({ ...daemonDefaults, ...given(config), daemonConfigStatus: 'ready' }),
  setDaemonConfigStatus: (daemonConfigStatus) => set({ daemonConfigStatus }),
  setFeatureFlags: (flags = {}) => set({ featureFlags: { ...flags } }),
  setServerVersion: (serverVersion = '') => set({ serverVersion }),
  setLocalWorktreeSupported: (supported) => set({ localWorktreeSupported: supported === true }),
  setWebhookPayloadConditionsSupported: (supported) => set({ webhookPayloadConditionsSupported: supported === true }),
  setAgentConversationStartersSupported: (supported) => set({ agentConversationStartersSupported: supported === true }),
  setIssueCreatePropertiesSupported: (supported) => set({ issueCreatePropertiesSupported: supported === true }),
  setCommentDeleteKeepRepliesSupported: (supported) => set({ commentDeleteKeepRepliesSupported: supported === true }),
  setThemeStoreEnabled: (enabled) => set({ themeStoreEnabled: enabled === true }),
})

/** The server's announced configuration. Components read it through `useConfigStore`, other code through `getState`. */
export const configStore = createStore<ConfigState>((set) => ({
  attachmentPublicUrl: '',
  cdnDomain: '',
  cdnSigned: false,
  ...authDefaults,
  ...daemonDefaults,
  daemonConfigStatus: 'loading',
  featureFlags: {},
  serverVersion: '',
  ...capabilitiesIn({}),
  skillSources: defaultSkillSources,
  ...defaultRepository,
  ...settersOf(set),
}))

const given = <Values extends object>(values: Values): Partial<Values> =>
  Object.fromEntries(Object.entries(values).filter(([, value]) => value !== undefined)) as Partial<Values>

export const useConfigStore = <Selected>(select: (state: ConfigState) => Selected): Selected =>
  useStore(configStore, select)

/** Call it before connecting to another server, so that the old configuration isn't used for the new one. */
export const resetConfigStore = (): void => configStore.setState(configStore.getInitialState(), true)

/** Stores the response of `getConfig`. The caller starts analytics, if configured. */
export function receiveServerConfig(config: ServerConfig): void {
  const values: Partial<ConfigValues> = {}
  const store = settersOf((next) => Object.assign(values, next))
  store.setAttachmentPublicUrl(config.attachment_public_url)
  if (config.cdn_domain) store.setCdnConfig({ cdnDomain: config.cdn_domain, cdnSigned: config.cdn_signed === true })
  store.setAuthConfig({
    allowSignup: config.allow_signup,
    googleClientId: config.google_client_id,
    oidcEnabled: config.oidc_enabled,
    dingTalkClientId: config.dingtalk_client_id,
    dingTalkAuthorizeUrl: config.dingtalk_authorize_url,
    dingTalkRedirectUri: config.dingtalk_redirect_uri,
    dingTalkScope: config.dingtalk_scope,
    workspaceCreationDisabled: config.workspace_creation_disabled === true,
    vcsIntegrationAvailable: config.vcs_integration_available === true,
  })
  store.setDaemonConfig({
    daemonServerUrl: config.daemon_server_url,
    daemonAppUrl: config.daemon_app_url,
    daemonSetupTarget: config.daemon_setup_target ?? impliedSetupTarget(config),
  })
  store.setFeatureFlags(config.feature_flags)
  store.setServerVersion(config.server_version)
  Object.assign(values, capabilitiesIn(config))
  const { repository_url: repositoryUrl, repository_stars_url: repositoryStarsUrl = '' } = config
  Object.assign(values, repositoryUrl ? { repositoryUrl, repositoryStarsUrl } : defaultRepository)
  values.skillSources = { ...defaultSkillSources, ...given(config.skill_sources ?? {}) }
  configStore.setState(values) // a single update for all subscribers
}

const impliedSetupTarget = ({ daemon_server_url = '', daemon_app_url = '' }: ServerConfig): DaemonSetupTarget =>
  normalizeCommandURL(daemon_server_url) && normalizeCommandURL(daemon_app_url) ? 'self_host' : 'unknown'
