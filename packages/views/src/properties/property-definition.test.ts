/*
 * Checks how an edited draft becomes the request for the server, without rendering anything. The
 * cases cover options that outlive a change of type, unknown fields that must survive a round
 * trip, and a repeated save after a lost response.
 */
import { ListPropertiesResponseSchema } from '@quorvel/core/api/endpoints/catalog.ts'
import { expect, it } from 'vitest'
import { canSaveProperty, draftOf, propertyInput, withNewOption, withType } from './property-definition.ts'

it('keeps the options of a select while other types are tried, and sends them only for a select', () => {
  let draft = withType({ ...draftOf(undefined), name: ' Size ' }, 'select')
  expect(draft.options.map(({ color }) => color)).toEqual(['#3b82f6'])
  // The option that came with the type has no name yet, and a select needs at least one named
  // option.
  expect(canSaveProperty(draft)).toBe(false)
  draft = withNewOption(draft)
  // Only the first option gets a name. The second stays in the draft but is left out of the
  // request below.
  draft = { ...draft, options: [{ ...draft.options[0]!, name: ' Large ' }, draft.options[1]!] }
  expect(canSaveProperty(draft)).toBe(true)
  expect(propertyInput(withType(draft, 'text'))).toEqual({ name: 'Size', description: '', icon: '' })
  const again = withType(withType(draft, 'text'), 'multi_select')
  expect(again.options).toHaveLength(2)
  expect(propertyInput(again).config).toEqual({ options: [{ id: '', name: 'Large', color: '#3b82f6' }] })
})

it('keeps what newer versions have stored in a property and its options', () => {
  const config = { options: [{ id: 'a', name: 'Small', color: '', hint: 'Up to a day' }], isSorted: true }
  const { properties } = ListPropertiesResponseSchema.parse({ properties: [{ id: 'size', type: 'select', config }] })
  // `isSorted` travels in `otherConfig`, and `hint` on the option itself.
  expect(propertyInput(draftOf(properties[0])).config).toEqual(config)
})

it('adds no new option again that exists by now, because the response to the first save was lost', () => {
  const [held, added] = withNewOption(withType(draftOf(undefined), 'select')).options
  const options = [
    { id: 'months', name: 'Months', color: '' },
    { ...held!, name: 'Months ' },
    { ...added!, name: 'Years' },
  ]
  const { config } = propertyInput({ ...draftOf(undefined), type: 'select', options })
  expect(config?.options.map(({ id, name }) => [id, name])).toEqual([
    ['months', 'Months'],
    ['', 'Years'],
  ])
})
