/*
 * Defines the custom properties of issues and checks the values given to them. readProperties
 * looks up each property by its id, and accepts picks the check for the property's type. The first
 * check that fails decides which refusal is given.
 */
import type { Call } from '../engine/call.ts'
import { records, type Stored } from '../engine/records.ts'
import { refuse } from '../engine/refusal.ts'

export type PropertyType =
  | 'text'
  | 'number'
  | 'select'
  | 'multi_select'
  | 'date'
  | 'checkbox'
  | 'url'
  | 'actor'
  | 'multi_actor'
  | 'multi_text'
  | 'multi_url'

export interface Property extends Stored {
  workspace_id: string
  name: string
  description?: string
  icon?: string
  type: PropertyType
  config: { options?: { id: string; name: string; color: string }[]; [setting: string]: unknown }
}

export const properties = records<Property>('property')

/**
 * The scheme may be in any case, but the address must not contain spaces.
 */
const isWebUrl = (value: unknown) => typeof value === 'string' && /^https?:\/\/\S+$/i.test(value)
/**
 * Only members are accepted, and something must follow the colon.
 */
const isActor = (value: unknown) => typeof value === 'string' && /^member:.+/.test(value)
const isText = (value: unknown) => typeof value === 'string' && value !== ''
/**
 * Turns a check for one value into a check for a list. An empty list is not accepted.
 */
const each = (check: (value: unknown) => boolean) => (value: unknown) =>
  Array.isArray(value) && value.length > 0 && value.every((one) => check(one))

/**
 * No type accepts null, so a request to clear a value must not be passed through here as null.
 */
function accepts({ type, config }: Property, value: unknown): boolean {
  // Compares option ids, not names. A property without options accepts no value.
  const isOption = (id: unknown) => config.options?.some((option) => option.id === id) ?? false
  const checks: Record<PropertyType, (value: unknown) => boolean> = {
    text: isText,
    // Numbers in text form, such as "3", are refused, and so are NaN and Infinity.
    number: (given) => typeof given === 'number' && Number.isFinite(given),
    select: isOption,
    multi_select: each(isOption),
    date: (given) => typeof given === 'string' && /^\d{4}-\d\d-\d\d$/.test(given),
    checkbox: (given) => typeof given === 'boolean',
    // People may leave out the scheme here, unlike in a list.
    url: isText,
    actor: isActor,
    multi_actor: each(isActor),
    multi_text: each(isText),
    multi_url: each(isWebUrl),
  }
  return checks[type](value)
}

/** Validates the property values of an issue. */
export function readProperties(call: Call, values: Record<string, unknown>): Record<string, unknown> {
  for (const [id, value] of Object.entries(values)) {
    const property = properties.find(call.store, id)
    const more = { code: 'invalid_issue_property', property_id: id }
    // A property of another workspace is treated like one that doesn't exist, so its name isn't
    // revealed.
    if (property?.workspace_id !== call.workspace.id) refuse(422, 'This property does not exist any more.', more)
    else if (property.archived_at) refuse(422, `${property.name} is archived.`, more)
    else if (!accepts(property, value)) refuse(422, `${property.name} cannot have this value.`, more)
  }
  // This is the object that was passed in, with its values unchanged.
  return values
}
