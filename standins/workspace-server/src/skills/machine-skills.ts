/**
 * Holds the fixed contents of a simulated machine: a list of skills and a list of configured tool
 * servers. The skills are built by one small helper, while the tool servers are plain objects.
 * Nothing here changes at run time or touches a real folder.
 */
interface MachineSkill {
  /**
   * Says which skill is meant, separately from the name it gets in the workspace. The import test
   * asks for slow-phones under the name brand-new.
   */
  key: string
  name: string
  description: string
  text: string
  /**
   * Just a number: the files themselves are not described here.
   */
  files: number
}

/**
 * The name doubles as the key, so names in the list must be unique for keys to be unique. The file
 * count is 1 unless given: release-notes leaves it out and gets 1, slow-phones passes 3.
 */
const skill = (name: string, description: string, text: string, files = 1): MachineSkill => ({
  key: name,
  name,
  description,
  text,
  files,
})

/** Importing this skill always fails. */
export const BROKEN_SKILL = 'half-written'

/** The skills folder of a simulated machine. In the demonstration, the workspace already has skills with the first four names. */
export const machineSkills: readonly MachineSkill[] = [
  skill(
    'release-notes',
    'Write release notes that customers read: no ticket numbers, nothing about refactoring.',
    'Group changes by what people do, not by part of the app. One sentence each. Leave out what nobody can see.',
  ),
  skill(
    'slow-phones',
    'Measure a change on the slowest phones we support before it is called done.',
    'Start cold, five times, and note the middle value. Say which phone it was.',
    3,
  ),
  skill('sync-conflicts', 'Find out which of two offline edits came first.', 'Trust the journal, not the clock.'),
  skill('careful-migrations', 'Change tables without stopping the app.', 'Add, fill, switch, remove.'),
  skill('offline-maps', 'Prepare map tiles for regions without a network.', 'Zoom levels 9 to 14 are enough.', 8),
  skill('battery-report', 'Read a battery report and name the part that drains it.', 'Look at wake locks first.', 2),
  skill('store-screenshots', 'Take the pictures for the app stores in every language.', 'Use the demo account.', 12),
  skill('german-tone', 'Write German texts as our customers speak.', 'Say “Termin”, never “Auftrag”.'),
  skill('crash-triage', 'Sort new crashes by how many people they stop.', 'Merge reports with the same top frame.'),
  skill('calendar-links', 'Build links that open a visit in the calendar.', 'Times are local to the visit.'),
  skill('photo-cleanup', 'Remove places and faces from photos before they are shared.', 'Keep the original.', 4),
  skill(BROKEN_SKILL, 'Notes on a skill that nobody has finished.', ''),
]

/** The tool servers that are configured on a simulated machine. */
export const machineToolServers = [
  { name: 'browser', transport: 'stdio', enabled: true, source: '~/.practice/tools.json' },
  { name: 'wiki', transport: 'http', enabled: true, source: '~/.practice/tools.json' },
  { name: 'calendar', transport: 'sse', enabled: false },
]
