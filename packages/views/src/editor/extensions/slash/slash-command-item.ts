/** A row of a "/" menu. */
export interface SlashCommandItem {
  id: string
  label: string
  description?: string
  /** The translation key of a built-in command's description. */
  descriptionKey?: 'note'
}

export const MAX_ITEMS = 20
