/** A row of a "/" menu. */
export interface SlashCommandItem {
  id: string
  label: string
  description?: string
  /** Of a command whose description is a text of the application. */
  descriptionKey?: 'note'
}

export const MAX_ITEMS = 20
