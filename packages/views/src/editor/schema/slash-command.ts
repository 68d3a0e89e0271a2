/*
 * Defines the slash command chip, whose text is "/" and its label, or "/?" if the label is blank.
 */
import type { SlashCommandAttributes } from './attributes.ts'
import { createChip } from './chip.ts'

export function formatSlashCommandLabel(label: string | null | undefined): string {
  return label?.trim() ? label : '?'
}

export const SlashCommandSchema = createChip({
  name: 'slashCommand',
  dataType: 'slash-command',
  textOf: ({ label }: Partial<SlashCommandAttributes>) => `/${formatSlashCommandLabel(label)}`,
})
