/** Canonical categories, each with the catalog's other names for it. */
const KEYS_BY_CATEGORY = {
  ai_ml: 'ai_machine_learning ai machine_learning artificial_intelligence ai_models',
  developer_tools: 'developer_tools_devops devops',
  data_analytics: 'analytics',
  productivity:
    'productivity_project_management project_management product_management task_management time_tracking_software notes',
  collaboration: 'collaboration_communication communication team_collaboration team_chat video_conferencing',
  marketing_social: 'marketing_social_media marketing social_media social_media_marketing social_media_accounts',
  documents: 'document_file_management file_management file_management_storage content_files documents_ocr',
  sales_support: 'sales_customer_support customer_support sales',
  crm: 'sales_crm contact_management',
  finance: 'finance_accounting accounting taxes proposal_invoice_management',
  workflow_automation: 'automation',
  design: 'design_creative_tools images_design',
  ecommerce: 'e_commerce commerce',
  advertising: 'advertising_marketing ads_conversion',
  scheduling: 'scheduling_booking calendar',
  entertainment: 'entertainment_media lifestyle_entertainment news_lifestyle gaming',
  hr_recruiting: 'recruiting human_resources hr_talent_recruitment',
  education: 'education_lms online_courses',
  marketing_automation: 'drip_emails',
  email: 'transactional_email',
  security_identity_tools: 'security_compliance cybersecurity',
  phone_sms: 'call_tracking',
  audio_speech: 'transcription',
  ai_chatbots: 'ai_assistants',
  ai_content_generation: 'media_generation',
  event_management: 'webinars',
  website_builders: 'website_app_building app_builder',
  ai_safety: 'ai_safety_compliance_detection',
} as const

export type AppCategory = keyof typeof KEYS_BY_CATEGORY

const categories = Object.keys(KEYS_BY_CATEGORY) as AppCategory[]

/** Maps the catalog's category names to canonical ones. */
export const ALIASES: ReadonlyMap<string, AppCategory> = new Map(
  categories.flatMap((category) => KEYS_BY_CATEGORY[category].split(' ').map((key) => [key, category] as const)),
)
const canonical: ReadonlySet<string> = new Set(categories)

/**
 * Normalises a category's name for lookups: "AI & Machine Learning" becomes "ai_machine_learning". Letters of every
 * script count as words.
 */
export const normalizeCategory = (name: string): string =>
  name
    .toLowerCase()
    .replaceAll(/[^\p{L}\p{N}]+/gu, '_')
    .replaceAll(/^_|_$/g, '')

/** The category of a catalog entry, if it is one that has a translated label. */
export function knownCategory(entry: { category?: string } | undefined): AppCategory | undefined {
  const key = normalizeCategory(entry?.category ?? '')
  return ALIASES.get(key) ?? (canonical.has(key) ? (key as AppCategory) : undefined)
}
