/** Proper nouns in the illustrations. They are not translated. */
export const SAMPLE = {
  author: 'Quorvel',
  machine: 'Studio laptop',
  webApp: 'Storefront',
  desktopApp: 'Desk',
  agent: 'Wren',
}

export interface ThemeSample {
  name: string
  version: string
  paper: string
  panel: string
  ink: string
  accent: string
  inUse?: boolean
}

export const THEME_SAMPLES: readonly ThemeSample[] = [
  { name: 'Harbour', version: '1.2.0', paper: '#f4f7f8', panel: '#dfe8ea', ink: '#17323a', accent: '#0f766e' },
  {
    name: 'Ember',
    version: '2.0.1',
    paper: '#211a18',
    panel: '#2d2320',
    ink: '#f5e6dc',
    accent: '#f97316',
    inUse: true,
  },
  { name: 'Meadow', version: '1.0.3', paper: '#fbfaf3', panel: '#ebeedb', ink: '#2f3a1f', accent: '#5b8c2a' },
]

export const SNOOZE_PRESETS_SHOWN: ReadonlySet<string> = new Set(['hours_1', 'hours_3', 'days_1', 'days_3'])

/** Heights of the waveform's bars, from 0 to 1. */
export const VOICE_LEVELS = [0, 0.2, 0.45, 0.8, 0.5, 0.25, 0, 0.35, 0.7, 1, 0.75, 0.4, 0.15, 0.5, 0.85, 0.45, 0]

export const WAKEUP_TITLE = 'PR #128'

/** Weixin's own colours. They don't follow the theme, so that its chat window is recognisable. */
export const WECHAT_GREEN = '#07c160'
export const WECHAT_BUBBLE = '#95ec69'

export const FOLDER_SAMPLE = { open: 'Apps', target: 'Research', dragged: 'Pricing' }

/** Number of finished issues at the end of each week. */
export const PROJECT_TREND = [1, 2, 2, 4, 5, 7, 8]
export const PROJECT_SCOPE = 12

export const QUICK_SWITCH_ACTORS = [
  { name: SAMPLE.agent, squad: false },
  { name: 'Finch', squad: false },
  { name: 'Studio', squad: true },
]

export const RELATION_BLOCKERS = [
  { identifier: 'LRK-41', ended: true, words: [34, 22, 48] },
  { identifier: 'LRK-57', ended: false, words: [26, 52, 30] },
]
