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

/** Can have fields that only newer versions know. They are kept. */
interface DraftOption {
  id: string
  name: string
  color: string
  /** The server assigns another id to a new option. */
  isNew?: true
}

export interface PropertyDraft {
  name: string
  type: string
  description: string
  icon: string
  options: DraftOption[]
  /** Settings that only newer versions know. */
  otherConfig: object
}

const EMPTY_DRAFT: PropertyDraft = { name: '', type: 'text', description: '', icon: '', options: [], otherConfig: {} }

export function draftOf(property: Property | undefined): PropertyDraft {
  if (!property) return EMPTY_DRAFT
  const { name, type, description, icon, config } = property
  const { options, ...otherConfig } = config
  return { name, type: type || 'text', description, icon, options, otherConfig }
}

let made = 0
const newOption = (color: string): DraftOption => ({ id: `new-${++made}`, name: '', color, isNew: true })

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

/** Options with a name. A new one is left out if it exists by now, for example because the response to a save was lost. */
const namedOptions = ({ options }: PropertyDraft) => {
  const saved = options.filter(({ isNew }) => !isNew).map(({ name }) => name)
  return options.filter(({ name, isNew }) => name.trim() !== '' && !(isNew && saved.includes(name.trim())))
}

export const canSaveProperty = (draft: PropertyDraft): boolean =>
  draft.name.trim() !== '' && (!typeHasOptions(draft.type) || namedOptions(draft).length > 0)

/** The request without the type, which is only sent for a new property. */
export const propertyInput = (draft: PropertyDraft): PropertyInput & { name: string } => ({
  name: draft.name.trim(),
  description: draft.description.trim(),
  icon: draft.icon,
  ...(typeHasOptions(draft.type) && {
    config: {
      ...draft.otherConfig,
      options: namedOptions(draft).map(({ isNew, ...option }) => ({
        ...option,
        id: isNew ? '' : option.id,
        name: option.name.trim(),
      })),
    },
  }),
})
