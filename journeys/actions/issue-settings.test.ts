import { describe } from 'vitest'
import {
  button,
  choose,
  confirm,
  dialog,
  gone,
  key,
  main,
  press,
  shown,
  startAt,
  step,
  type,
  write,
} from '../support/steps.ts'

const menuOf = (name: string) => button(`More actions for ${name}`, main())
const chooseFor = async (name: string, action: RegExp) => {
  await menuOf(name).click()
  await choose(action)
}
/** Changes the name in the open dialog to "Renamed". */
const rename = async (name: string) => {
  await chooseFor(name, /^Edit/)
  await dialog().getByLabel('Name', { exact: true }).click()
  await key('Control+a')
  await type('Renamed')
  await press('Save', dialog())
  await shown(menuOf('Renamed'))
}

describe('labels', () => {
  startAt('settings?tab=labels')
  step('creates one', 'POST /api/labels', async () => {
    await press('New label')
    await type('urgent')
    await key('Enter')
    await shown(menuOf('urgent'))
  })
  step('renames it', 'PATCH /api/labels/:id', () => rename('urgent'))
  step('deletes it', 'DELETE /api/labels/:id', async () => {
    await chooseFor('Renamed', /^Delete/)
    await confirm(/^Delete/)
    await gone(menuOf('Renamed'))
  })
})

describe('properties', () => {
  startAt('settings?tab=properties')
  step('creates one', 'POST /api/properties', async () => {
    await press('New property')
    await write('Name', 'Budget')
    await key('Enter')
    await shown(menuOf('Budget'))
  })
  step('renames it', 'PATCH /api/properties/:id', () => rename('Budget'))
})

describe('quick actions', () => {
  startAt('settings?tab=quick-actions')
  step('creates one', 'POST /api/quick-actions', async () => {
    await press('New quick action')
    await write('Name', 'Count the phones')
    await write('Prompt', 'How many phones does this concern?')
    await press('Save', dialog())
    await shown(menuOf('Count the phones'))
  })
  step('renames it', 'PATCH /api/quick-actions/:id', () => rename('Count the phones'))
  step('deletes it', 'DELETE /api/quick-actions/:id', async () => {
    await chooseFor('Renamed', /^Delete/)
    await confirm(/^Delete/)
    await gone(menuOf('Renamed'))
  })
})

describe('statuses', () => {
  startAt('settings?tab=workflows')
  step('creates one', 'POST /api/issue-statuses', async () => {
    await press('Add status: Started')
    await write('Name', 'On the road')
    await key('Enter')
    await shown(menuOf('On the road'))
  })
  step('renames it', 'PATCH /api/issue-statuses/:id', () => rename('On the road'))
  step('archives it', 'POST /api/issue-statuses/:id/archive', async () => {
    await chooseFor('Renamed', /^Archive/)
    await confirm(/^Archive/)
    await gone(menuOf('Renamed'))
  })
})
