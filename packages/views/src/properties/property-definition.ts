import type { Property, PropertyInput } from '@quorvel/core/api/endpoints/catalog.ts'
import { COLOR_PICKER_PRESETS } from '../settings/catalog/color-picker.tsx'

/** The types of custom properties, in menu order. */
export const ISSUE_PROPERTY_TYPES = [
  'text',
  'number',
  'select',
  'multi_select',
  'date',
  'checkbox',
  'url',
  'actor',
  'multi_actor',
  'multi_text',
  'multi_url',
] as const
export type IssuePropertyType = (typeof ISSUE_PROPERTY_TYPES)[number]

export const isKnownPropertyType = (type: string): type is IssuePropertyType =>
  (ISSUE_PROPERTY_TYPES as readonly string[]).includes(type)
export const typeHasOptions = (type: string): boolean => type === 'select' || type === 'multi_select'

/** Limits that the server enforces. */
export const MAX_ACTIVE_PROPERTIES = 50
export const MAX_OPTIONS_PER_PROPERTY = 200

interface DraftOption {
  /** Undefined for a new option, until the server has assigned an id. */
  id?: string
  /** Identifies the option while it is edited, because new options don't have an id yet. */
  key: string
  name: string
  color: string
}

export interface PropertyDraft {
  name: string
  type: string
  description: string
  icon: string
  options: DraftOption[]
}

const EMPTY_DRAFT: PropertyDraft = { name: '', type: 'text', description: '', icon: '', options: [] }

export const draftOf = (property: Property | undefined): PropertyDraft =>
  property
    ? {
        name: property.name,
        type: property.type || 'text',
        description: property.description,
        icon: property.icon,
        options: property.config.options.map((option) => ({ ...option, key: option.id })),
      }
    : EMPTY_DRAFT

let made = 0
const newOption = (color: string): DraftOption => ({ key: `new-${++made}`, name: '', color })

/** Keeps the options, so that they come back if the person changes the type again. */
export const withType = (draft: PropertyDraft, type: string): PropertyDraft => ({
  ...draft,
  type,
  options: typeHasOptions(type) && draft.options.length === 0 ? [newOption(COLOR_PICKER_PRESETS[6]!)] : draft.options,
})

/** New options use the preset colours in turn. */
export const withNewOption = (draft: PropertyDraft): PropertyDraft => ({
  ...draft,
  options: [...draft.options, newOption(COLOR_PICKER_PRESETS[draft.options.length % COLOR_PICKER_PRESETS.length]!)],
})

const namedOptions = ({ options }: PropertyDraft) => options.filter(({ name }) => name.trim() !== '')

export const canSaveProperty = (draft: PropertyDraft): boolean =>
  draft.name.trim() !== '' && (!typeHasOptions(draft.type) || namedOptions(draft).length > 0)

/** The request without the type, which is only sent for a new property. */
export const propertyInput = (draft: PropertyDraft): PropertyInput & { name: string } => ({
  name: draft.name.trim(),
  description: draft.description.trim(),
  icon: draft.icon,
  ...(typeHasOptions(draft.type) && {
    config: { options: namedOptions(draft).map(({ id = '', name, color }) => ({ id, name: name.trim(), color })) },
  }),
})
