/*
 * Answers skill imports from built-in texts instead of the network. fetchSkill finds the source by
 * the address, looks up the URL's path on that source's shelf, lets the entry build its files for
 * the requested edition, and converts them with skillFromFiles, as for an archive. What comes back
 * is input for creating or saving a skill, with its origin filled in.
 */
import { detectImportSource, type ImportSource } from '@quorvel/core/skills/import-source.ts'
import { refuse } from '../engine/refusal.ts'
import { skillFromFiles, type SkillInput } from './skills.ts'

/** The hosts from which skills can be imported. This server simulates them, and nothing is downloaded. */
export const skillSources: Record<ImportSource, string> = {
  clawhub: 'skill-registry.example',
  skills_sh: 'skill-directory.example',
  github: 'github.com',
  skillhub: 'skill-hub.example:7430',
}

/**
 * Each entry is a function, so that it can vary its text by edition or refuse one, as
 * weather-delays does from edition 2. Keys must be lower case and have no slash at the end,
 * because fetchSkill looks them up in that form.
 */
type Shelf = Record<string, (edition: number) => Record<string, string>>

/**
 * Both values are written without quotes, so neither may contain a line break.
 */
const head = (name: string, description: string) => `---\nname: ${name}\ndescription: ${description}\n---\n\n`

/** Skills by the path of their URL. */
const shelves: Record<ImportSource, Shelf> = {
  clawhub: {
    '/larkfield/plain-words': () => ({
      'SKILL.md': `${head('plain-words', 'Say it so that a customer understands it the first time.')}# Plain words\n\nShort sentences. One idea each. Read it aloud once.\n`,
      'examples.md': '| Before | After |\n| --- | --- |\n| Synchronisation was unsuccessful | Could not sync |\n',
    }),
  },
  skills_sh: {
    '/larkfield/skills/accessible-forms': () => ({
      'SKILL.md': `${head('accessible-forms', 'Check forms with the keyboard and a screen reader.')}# Accessible forms\n\nEvery field has a label that stays when somebody types.\n`,
    }),
  },
  github: {
    // The text changes with every import.
    '/larkfield/field-notes': (edition) => ({
      'SKILL.md': `${head('field-notes', 'Turn notes from a visit into issues that somebody can start.')}# Field notes\n\nOne issue for each problem. Quote the technician.\n\nEdition ${edition}.\n`,
      'templates/issue.md': '## What happened\n\n## Where\n\n## What the customer expects\n',
    }),
    // Can be imported, but is no longer available when it is refreshed.
    '/larkfield/weather-delays': (edition) =>
      edition > 1
        ? refuse(422, 'The source does not answer. The skill was not changed.', { code: 'source_unavailable' })
        : {
            'SKILL.md': `${head('weather-delays', 'Tell customers early when the weather delays a visit.')}# Weather delays\n\nCall before 8:00. Offer two other days.\n`,
          },
  },
  skillhub: {
    '/space/global/redmine-issue-workflow': () => ({
      'SKILL.md': `${head('redmine-issue-workflow', 'Move issues through the steps that the support team uses.')}# Workflow\n\nNew, accepted, in work, answered, closed.\n`,
    }),
  },
}

/** Returns the skill at a URL. The edition increases when a skill is refreshed. */
export function fetchSkill(address: string, edition = 1): SkillInput {
  const type = detectImportSource(address, skillSources)
  const url = URL.parse(/^https?:/i.test(address.trim()) ? address.trim() : `https://${address.trim()}`)
  // /Larkfield/Field-Notes/ is looked up as /larkfield/field-notes. An unknown host, a bad address
  // or an unknown path leaves this without files, which ends in the refusal below.
  const files = type && url && shelves[type][url.pathname.replace(/\/$/, '').toLowerCase()]?.(edition)
  const found = files && skillFromFiles(new Map(Object.entries(files).map(([path, text]) => [path, Buffer.from(text)])))
  if (!found?.ok || !url)
    return refuse(422, 'This practice server only knows a few addresses. Import the folder or an archive.', {
      code: 'source_unavailable',
    })
  // Keeps the complete address, including an added scheme.
  return { ...found.skill, origin: { type: type!, source_url: url.href } }
}
