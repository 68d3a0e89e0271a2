import { expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { PriorityIcon } from './priority-icon.tsx'
import { StatusIcon, type StatusIconProps } from './status-icon.tsx'

const glyph = async (icon: React.ReactElement) => {
  const { container, unmount } = await render(icon)
  const svg = container.querySelector('svg')!
  const seen = {
    drawing: svg.innerHTML,
    token: /text-\S+/.exec(svg.getAttribute('class')!)?.[0],
    color: svg.style.color,
  }
  const marks = { color: svg.dataset['color'], palette: svg.dataset['palette'] }
  await unmount()
  return { ...seen, marks }
}

it.each<[string, StatusIconProps, { as: string; token?: string; color?: string; palette?: string }]>([
  [
    'a built-in status keeps its look',
    { status: 'todo', color: '#ef4444', icon: 'slash', category: 'done' },
    { as: 'todo', token: 'text-status-todo' },
  ],
  [
    'a status has the shape and colour it was given',
    { status: 'stuck', category: 'started', color: '#ef4444', icon: 'slash' },
    { as: 'blocked', color: 'var(--palette-red, #ef4444)', palette: 'red' },
  ],
  [
    'one without a look has that of its category',
    { status: 'dropped', category: 'closed', icon: '' },
    { as: 'cancelled', token: 'text-status-cancelled' },
  ],
  [
    'a shape that nobody knows counts as none',
    { status: 'odd', category: 'started', icon: 'constructor' },
    { as: 'in_progress', token: 'text-status-in-progress' },
  ],
  [
    'a colour of the surroundings leaves the status its marks',
    { status: 'stuck', color: '#ef4444', inheritColor: true },
    { as: 'todo', palette: 'red' },
  ],
])('%s', async (_what, props, { as, token, color = '', palette }) => {
  const shown = await glyph(<StatusIcon {...props} />)
  expect(shown).toEqual({
    drawing: (await glyph(<StatusIcon status={as} />)).drawing,
    token,
    color,
    marks: { color: palette && props.color, palette },
  })
})

it('shows a priority that it does not know as none', async () => {
  const dash = await glyph(<PriorityIcon priority="none" />)
  for (const priority of ['', 'toString', 'p0', null])
    expect(await glyph(<PriorityIcon priority={priority} />)).toEqual(dash)
})
