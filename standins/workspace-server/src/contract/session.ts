/*
 * Checks signing in, the user's own settings and personal tokens, in an order where earlier calls
 * prepare later ones. The password set by updatePassword is the one that passwordLogin then uses,
 * and a different word must give 400. The code for verifyCode is read from the mail, so sendCode
 * has to run first. Logging out comes last.
 */
import { aNumber, aText, has, includes, line, refused } from './line.ts'

/**
 * The code is the first run of six digits in the mail: from 'Your code is 482913' the pattern
 * takes '482913'. The Google, DingTalk and OIDC entries expect a refusal without naming a status.
 * Revoking a token needs the id kept by createPersonalAccessToken.
 */
export const session = [
  line('getConfig', () => [], has({ issue_create_properties_supported: true })),
  line('getMe', () => [], has({ id: aText, email: aText })),
  line('refreshSession', () => [], has({ renewed: false, check_again_in_seconds: aNumber })),
  line('issueCliToken', () => [], has({ token: aText })),
  line('updatePassword', () => [{ new_password: 'a long enough word' }], has({ has_password: true })),
  line(
    'passwordLogin',
    ({ me }) => [me.email, 'a long enough word'],
    has({ token: aText, user: has({ name: aText }) }),
  ),

  refused('passwordLogin', ({ me }) => [me.email, 'a wrong word'], 400),
  line('sendCode', ({ me }) => [me.email]),
  line(
    'verifyCode',
    ({ me, mail }) => [me.email, /\d{6}/.exec(mail())?.[0] ?? ''],
    has({ token: aText, user: has({}) }),
  ),
  refused('verifyCode', ({ me }) => [me.email, '000000'], 400),
  refused('googleLogin', () => ['code', 'http://127.0.0.1']),
  refused('dingtalkLogin', () => ['code', 'http://127.0.0.1']),
  refused('startOIDCBinding', () => ['/settings']),

  line(
    'updateMe',
    () => [{ language: 'fr', timezone: '', profile_description: 'Builds boats.' }],
    has({ language: 'fr', timezone: '', profile_description: 'Builds boats.' }),
  ),
  line(
    'markOnboardingComplete',
    ({ workspace }) => [{ completion_path: 'full', workspace_id: workspace.id }],
    has({ id: aText }),
  ),
  line('markWhatsNewSeen', () => ['1.2.0'], has({ whats_new_seen_version: '1.2.0' })),
  // The account is too new for this prompt.
  line('claimStarPromptShowing', () => [], has({ granted: false })),
  line('markStarPromptStarred', () => [], has({ star_prompt_starred_at: aText })),
  line('upsertClientUsage', () => [{ install_id: 'i', runtime: { probe_result: 'error' } }]),
  line('createFeedback', () => [{ message: 'It is quick.' }]),

  line('createPersonalAccessToken', () => [{ name: 'Script' }], has({ token: aText }), 'token'),
  line('listPersonalAccessTokens', () => [], includes({ name: 'Script', token_prefix: aText })),
  line('revokePersonalAccessToken', ({ kept }) => [kept('token').id]),
  line('logout', () => []),
]
