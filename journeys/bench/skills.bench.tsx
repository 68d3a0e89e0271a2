import '@quorvel/ui/styles.css'
import { SkillSchema } from '@quorvel/core/api/endpoints/skills.ts'
import { discoverSkillArchivesFromPickerFiles } from '@quorvel/core/skills/archive/skill-archive.ts'
import { show } from '@quorvel/views/issues/pickers/pickers.test-support.tsx'
import { SkillDetailPage } from '@quorvel/views/skills/detail/skill-detail-page.tsx'
import { drawn, rest } from '@quorvel/views/testing/frames.ts'
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { figure, median } from './figure.ts'

it('finds 500 skills among 50,000 files', async () => {
  const text = new TextEncoder().encode('---\nname: tone\n---\n')
  const files = Array.from({ length: 50_000 }, (_, index) => {
    // Every hundredth file is a `SKILL.md`, which makes 500 skills.
    const name = index % 100 === 0 ? 'SKILL.md' : `${index}.md`
    // The replacement lifts `SKILL.md` out of its notes folder to the root of the skill: file 300
    // becomes `all/skill-3/SKILL.md`, while file 301 stays at `all/skill-3/notes-1/301.md`.
    const webkitRelativePath = `all/skill-${Math.floor(index / 100)}/notes-${index % 3}/${name}`.replace(
      /notes-\d\/SKILL/,
      'SKILL',
    )
    return { name, size: text.length, webkitRelativePath, arrayBuffer: async () => text.buffer }
  })
  const start = performance.now()
  const found = await discoverSkillArchivesFromPickerFiles(files)
  figure('skills: 500 of them found among 50,000 files', performance.now() - start, 'ms', 1000)
  // If the discovery fails, the expression is false, which doesn't equal 500 either.
  expect(found.ok && found.roots.length).toBe(500)
})

it('types a name beside a long SKILL.md and 512 files', async () => {
  await page.viewport(1280, 800)
  // The repeated line has 37 characters, so 5,500 of them make about 200 KB.
  const skill = SkillSchema.parse({
    id: 's',
    name: 'tone',
    created_by: 'mira',
    content: '# Tone\n\n' + 'Say **one** thing, and then `stop`.\n\n'.repeat(5500),
    files: Array.from({ length: 512 }, (_, index) => ({ id: `${index}`, path: `notes/${index}.md`, content: 'x' })),
  })
  await show(
    <div style={{ height: 780 }}>
      <SkillDetailPage skillId="s" />
    </div>,
    {
      server: {
        getSkill: async () => skill,
        listSkillVersions: async () => [],
        listLabels: async () => ({ labels: [] }),
        listLabelsForResource: async () => ({ labels: [] }),
      },
    },
  )
  const field = page.getByRole('textbox', { name: 'Name' })
  await expect.element(field).toBeVisible()
  await rest(1000)
  const input = field.element() as HTMLInputElement
  // React puts its own `value` property on the input to notice changes. Setting the value through
  // the prototype goes around it, or React would take the event for no change and ignore it.
  const value = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!
  const keys: number[] = []
  // The name grows by one letter each time, so each event brings a new value, and a key is drawn
  // before the next one is typed.
  for (let length = 1; length <= 20; length += 1)
    keys.push(
      await drawn(() => {
        value.set!.call(input, 'a'.repeat(length))
        input.dispatchEvent(new Event('input', { bubbles: true }))
      }),
    )
  figure('skills: a key in the name beside 200 KB and 512 files', median(keys), 'ms', 50)
})
