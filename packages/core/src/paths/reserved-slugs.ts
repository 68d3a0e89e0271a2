const pagesAndWords = `
  login logout signin signout signup auth oauth callback invite invitations verify reset password onboarding api admin
  quorvel www new home homepage dashboard help about pricing changelog docs support status legal licensing privacy terms
  security contact contact-sales blog careers press download usecases product solutions customers`

/** ISO 639-1 codes, reserved for translated pages of the web site. */
const languages = `
  aa ab ae af ak am an ar as av ay az ba be bg bi bm bn bo br bs ca ce ch co cr cs cu cv cy da de dv dz ee el en eo es et
  eu fa ff fi fj fo fr fy ga gd gl gn gu gv ha he hi ho hr ht hu hy hz ia id ie ig ii ik io is it iu ja jv ka kg ki kj kk
  kl km kn ko kr ks ku kv kw ky la lb lg li ln lo lt lu lv mg mh mi mk ml mn mr ms mt my na nb nd ne ng nl nn no nr nv ny
  oc oj om or os pa pi pl ps pt qu rm rn ro ru rw sa sc sd se sg si sk sl sm sn so sq sr ss st su sv sw ta te tg th ti tk
  tl tn to tr ts tt tw ty ug uk ur uz ve vi vo wa wo xh yi yo za zh zu
  zh-hans zh-hant zh-cn zh-tw zh-hk pt-br pt-pt es-419 es-mx en-us en-gb fr-ca`

const workspaceWords = `
  profile account billing notifications search members issues projects autopilots agents squads inbox my-issues views
  usage runtimes skills apps settings workspaces teams`

const services = `
  v1 v2 graphql webhooks sdk tokens cli dingtalk lark slack telegram wecom health readyz healthz ws collab metrics ping
  postmaster abuse noreply webmaster hostmaster mail ftp static cdn assets public files uploads _next favicon.ico
  robots.txt sitemap.xml manifest.json .well-known`

/**
 * Names that new workspaces can't have, because the web site uses these paths. The server has the same list. Paths of
 * new global pages must be one word or a noun and a verb ("/workspaces/new"), never hyphenated words, because
 * workspaces can have such names.
 */
export const RESERVED_SLUGS: ReadonlySet<string> = new Set(
  [pagesAndWords, languages, workspaceWords, services].join(' ').trim().split(/\s+/),
)

/** Whether new workspaces can't have this slug. Expects lower case. */
export const isReservedSlug = (slug: string): boolean => RESERVED_SLUGS.has(slug)
