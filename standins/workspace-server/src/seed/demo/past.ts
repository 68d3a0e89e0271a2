/*
 * Holds a fixed list of closed issues as plain data, from number 438 down to 366. Finished issues
 * go through a small helper that fills in the common fields, while cancelled ones are written out
 * as whole objects because they need another status and have no assignee. People, agents, projects
 * and labels are named by typed keys, so a misspelt key does not compile. Numbers are plain values
 * that nothing here checks: 437 is not in the list, and sameAs on 431 points to 482, which lies
 * above its range. Each issue with a run is assigned to an agent.
 */
import type { LabelKey, ProjectKey } from './catalog.ts'
import type { DemoIssue } from './issue.ts'
import type { ActorKey, PersonKey } from './people.ts'

/**
 * Positional arguments keep an ordinary issue on one line. The pair is reporter, then assignee:
 * the types allow only a person to report, but also an agent or a squad to be assigned. Issue 434
 * passes neither labels nor extras and becomes an issue with an empty label list and the status
 * done. Since extras are the sixth argument, an issue without labels must pass an empty list to
 * reach them, as 430 does. They are spread last, so a field in them replaces the one set before
 * it, even the status.
 */
const done = (
  number: number,
  title: string,
  [by, to]: [PersonKey, ActorKey],
  project: ProjectKey,
  labels: LabelKey[] = [],
  more: Partial<DemoIssue> = {},
): DemoIssue => ({ number, title, by, to, project, labels, status: 'done', ...more })

/** The issues of the last month: mostly done, some cancelled, some without activity. */
export const past: DemoIssue[] = [
  done(438, 'Show the next free slot when a visit is refused', ['ingrid', 'ana'], 'dispatch', ['design']),
  done(436, 'Two dispatchers can send the same technician at once', ['mira', 'tomas'], 'dispatch', ['bug'], {
    priority: 'urgent',
    text: 'Both see the technician as free, both press Send. The second one should be told.',
    talk: [
      { ago: 300, by: 'tomas', text: 'The server now refuses the second one and names the first dispatcher.' },
      { ago: 298, by: 'ingrid', text: 'Tried it with Marit on the phone. We both laughed, it works.', answers: 0 },
    ],
  }),
  done(435, 'Le numéro de TVA manque sur les avoirs', ['elodie', 'yuki'], 'billing', ['bug', 'customer'], {
    priority: 'high',
    text: 'Sans lui, trois clients français refusent nos avoirs. Il figure pourtant bien sur les factures.',
    properties: { customer: 'Chauffage Duval' },
    talk: [{ ago: 304, by: 'yuki', text: 'Added for every country that asks for it, not only France.' }],
  }),
  done(434, 'Remember the zoom of the coverage map', ['siyuan', 'siyuan'], 'mobile'),
  done(433, 'Index for the dispatch queue', ['samuel', 'atlas'], 'dispatch', ['performance'], {
    run: {
      ago: 316,
      reply:
        'The partial index covers open entries only. It is 11 times smaller than the old one, and the planner uses it.',
    },
  }),
  done(432, 'Barcode scanner needs three tries in the dark', ['marco', 'pico'], 'mobile', ['customer'], {
    text: 'My people work in boiler rooms. Please turn the light on by itself.',
    properties: { platform: ['android', 'ios'] },
  }),
  {
    number: 431,
    title: 'Offline edits vanish after reconnecting',
    status: 'cancelled',
    by: 'ingrid',
    project: 'offline',
    labels: ['sync'],
    sameAs: 482,
  },
  done(430, 'Invitation mail has four typing errors', ['olga', 'fern'], 'mobile', [], {
    text: 'В русской версии письма. Список в комментарии.',
    run: { ago: 330, reply: 'Исправил четыре места, посмотрите, пожалуйста.' },
  }),
  done(429, 'Export a month of invoices as one file', ['elodie', 'yuki'], 'billing'),
  done(428, 'Ask before a visit with photos is deleted', ['priya', 'priya'], 'mobile'),
  done(427, 'Reading order of the day view for screen readers', ['ana', 'ana'], 'mobile', ['accessibility'], {
    text: 'It reads all times first, then all addresses. Should be visit by visit.',
  }),
  done(426, '地图在中国大陆无法加载', ['siyuan', 'siyuan'], 'mobile', ['bug'], {
    priority: 'high',
    text: '上海分公司的师傅打开地图只看到灰色方块。换成备用地址后恢复正常，需要按地区自动选择。',
    talk: [{ ago: 350, by: 'siyuan', text: '已按地区选择地图服务器，上海和深圳都测试过了。' }],
  }),
  done(425, 'Weekly report counts cancelled visits', ['jonas', 'tomas'], 'dispatch', ['bug']),
  done(424, 'Keep the keyboard open between two notes', ['lena', 'pico'], 'mobile', ['customer']),
  done(423, 'Rotate the key of the map service', ['samuel', 'atlas'], 'dispatch', ['security'], {
    run: {
      ago: 372,
      reply:
        'The new key is in use everywhere since 14:10. The old one answered its last request at 14:12 and is switched off.',
    },
  }),
  done(422, 'Credit notes use the date of the invoice', ['elodie', 'yuki'], 'billing', ['bug']),
  done(421, 'Say which visits changed since yesterday', ['ingrid', 'mira'], 'dispatch', ['design'], {
    text: 'The morning starts with finding out what the evening shift has moved.',
  }),
  done(420, 'Photos of signatures are too large', ['priya', 'fern'], 'offline', ['performance']),
  {
    number: 419,
    title: 'Paint the app green for spring',
    status: 'cancelled',
    by: 'ana',
    project: 'mobile',
    labels: ['design'],
  },
  done(418, 'Show when the last sync happened', ['tomas', 'priya'], 'offline', ['sync'], {
    text: 'One line in the menu: “Everything is saved, 4 minutes ago.”',
  }),
  done(417, 'Speed up the list of 10,000 customers', ['elodie', 'jonas'], 'billing', ['performance']),
  done(416, '견적서의 부가세가 두 번 더해짐', ['haneul', 'yuki'], 'billing', ['bug'], {
    priority: 'urgent',
    text: '할인이 있는 견적서에서만 발생합니다. 어제 두 고객에게 잘못된 금액이 나갔습니다.',
    talk: [
      {
        ago: 412,
        by: 'yuki',
        text: 'Fixed and deployed. I have a list of the 17 quotes that went out with the wrong sum.',
      },
      { ago: 409, by: 'haneul', text: '고객 두 분께 연락드렸습니다. 감사합니다.', answers: 0 },
    ],
  }),
  done(415, 'Drag a visit onto a technician who is on holiday', ['mira', 'ana'], 'dispatch'),
  done(414, 'Old app versions must ask for an update', ['priya', 'priya'], 'mobile'),
  done(413, 'Back-ups are restored once a week by themselves', ['samuel', 'atlas'], 'dispatch', ['security'], {
    run: {
      ago: 432,
      reply:
        'Every Sunday the newest back-up is restored into an empty database, and the number of visits is compared. The first one took 11 minutes and matched.',
    },
  }),
  done(412, 'Two-finger zoom on the floor plan', ['marco', 'siyuan'], 'mobile', ['customer']),
  done(411, 'Reminder is sent in the language of the office', ['olga', 'tomas'], 'dispatch', ['bug']),
  done(
    410,
    'Sync never finishes with more than 500 photos',
    ['lena', 'tomas'],
    'offline',
    ['customer', 'performance'],
    {
      priority: 'medium',
      properties: { customer: 'Hausverwaltung Vogt' },
      talk: [{ ago: 430, by: 'tomas', text: 'It asked for all thumbnails again after each photo. Now it asks once.' }],
    },
  ),
  done(409, 'Call the customer from the visit', ['priya', 'siyuan'], 'mobile'),
  done(408, 'Explain the price of an emergency visit', ['jonas', 'elodie'], 'billing', ['docs']),
  done(407, 'Planner takes nine seconds on Monday mornings', ['ingrid', 'atlas'], 'dispatch', ['performance'], {
    priority: 'high',
    run: {
      ago: 468,
      reply:
        'It read every past visit to find out who knows the customer. That is now a table of its own, filled at night: 0.4 s.',
    },
  }),
  done(406, 'Signature field is too small for gloves', ['marco', 'ana'], 'mobile', ['accessibility', 'customer']),
  done(405, 'Undo for moved visits', ['mira', 'mira'], 'dispatch', ['design'], {
    talk: [{ ago: 480, by: 'ingrid', text: 'I have waited two years for this one.' }],
  }),
  done(404, 'Page not found when a shared link ends in a full stop', ['elodie', 'fern'], 'dispatch', ['bug']),
  done(403, 'Second reminder three days before an invoice is due', ['yuki', 'yuki'], 'billing'),
  done(402, 'Sync stops while the phone is locked', ['tomas', 'fern'], 'offline', ['bug', 'sync'], {
    priority: 'high',
    text: 'iPhones end our background work after 30 seconds. The rest should go on where it stopped.',
    run: {
      ago: 498,
      reply:
        'The upload now ends each piece cleanly and goes on at the next one. 200 visits arrive with the phone locked all the time.',
    },
  }),
  done(401, 'Choose a default printer', ['ingrid', 'tomas'], 'billing'),
  done(400, 'Tell apart technicians with the same name', ['haneul', 'ana'], 'dispatch', ['design']),
  {
    number: 399,
    title: 'Support for fax machines',
    status: 'cancelled',
    by: 'jonas',
    project: 'billing',
    labels: ['customer'],
    talk: [{ ago: 516, by: 'jonas', text: 'The one customer who asked has bought a scanner.' }],
  },
  done(398, 'Search finds “Müller” but not “Mueller”', ['lena', 'fern'], 'mobile', ['bug', 'customer']),
  done(397, 'Show the battery of the technician’s phone', ['ingrid', 'priya'], 'dispatch'),
  done(396, 'Bank files for Sweden and Norway', ['elodie', 'yuki'], 'billing'),
  done(395, 'Read-only access for auditors', ['jonas', 'samuel'], 'billing', ['security']),
  done(394, 'Dark colours for night shifts', ['ana', 'ana'], 'mobile', ['design', 'accessibility'], {
    talk: [{ ago: 544, by: 'priya', text: 'Tested in a real van at four in the morning. No more blinding white.' }],
  }),
  done(393, 'Visits API: two fields fewer, one more', ['samuel', 'otis'], 'dispatch', ['api', 'docs']),
  {
    number: 392,
    title: 'Guess the duration of a visit from its photos',
    status: 'cancelled',
    by: 'siyuan',
    project: 'mobile',
    talk: [{ ago: 560, by: 'siyuan', text: 'Tried it on 300 old visits. A coin would have been as good.' }],
  },
  done(391, 'Lock a visit while someone edits it', ['tomas', 'tomas'], 'offline', ['sync']),
  done(390, 'El informe diario llega vacío los domingos', ['tomas', 'fern'], 'dispatch', ['bug'], {
    text: 'Los domingos no hay visitas, pero el correo sale igualmente. Mejor no enviarlo.',
  }),
  done(389, 'Move 400 GB of photos to cheaper storage', ['samuel', 'atlas'], 'dispatch', [], {
    run: {
      ago: 576,
      reply:
        'Photos older than a year are in the cheaper class now. That is roughly 340 € less a month; opening one of them takes a second longer.',
    },
  }),
  done(388, 'Keep unsent comments when the app is closed', ['priya', 'priya'], 'offline'),
  done(387, 'Printed route has no house numbers', ['ingrid', 'mira'], 'dispatch', ['bug']),
  done(386, 'Discount for several visits on one day', ['elodie', 'yuki'], 'billing'),
  done(385, 'Crash when the calendar permission is taken away', ['priya', 'pico'], 'mobile', ['bug'], {
    priority: 'high',
  }),
  done(384, 'Limit sign-in attempts', ['samuel', 'samuel'], 'mobile', ['security']),
  done(383, 'Show photos newest first', ['marco', 'siyuan'], 'mobile', ['customer'], { priority: 'low' }),
  done(382, 'Weather warning on the day view', ['haneul', 'siyuan'], 'mobile'),
  done(381, 'Rounding of half hours', ['olga', 'yuki'], 'billing', ['bug']),
  done(380, 'Name the person on call', ['mira', 'ingrid'], 'dispatch'),
  done(379, 'Answer 429 with the time to wait', ['samuel', 'fern'], 'dispatch', ['api']),
  done(378, 'Merge two customers', ['elodie', 'tomas'], 'billing', [], {
    text: 'Half of the list is there twice since the import in spring.',
  }),
  done(377, 'Tablet layout for the office', ['ana', 'ana'], 'mobile', ['design']),
  {
    number: 376,
    title: 'Let customers choose their technician',
    status: 'cancelled',
    by: 'jonas',
    project: 'dispatch',
    labels: ['customer'],
    talk: [{ ago: 655, by: 'mira', text: 'We tried it with ten customers. All ten chose Marit.' }],
  },
  done(375, 'Move the last five customers off API v1', ['samuel', 'samuel'], 'dispatch', ['api']),
  done(374, 'One address book for all branches', ['olga', 'tomas'], 'dispatch'),
  done(373, 'Faster search in old visits', ['ingrid', 'atlas'], 'dispatch', ['performance']),
  done(372, 'Contrast of the disabled buttons', ['ana', 'ana'], 'mobile', ['accessibility']),
  done(371, 'Pay invoices by scanning a code', ['yuki', 'yuki'], 'billing'),
  done(370, 'Travel costs on a line of their own', ['elodie', 'yuki'], 'billing'),
  done(369, 'Holiday calendar of each country', ['haneul', 'haneul'], 'dispatch'),
  done(368, 'Report a wrong address from the road', ['priya', 'siyuan'], 'mobile'),
  done(367, 'Ask for the reason when a visit is cancelled', ['ingrid', 'mira'], 'dispatch'),
  done(366, 'Plan for the winter rush', ['mira', 'mira'], 'dispatch', ['docs'], {
    text: 'From the first frost on, visits double within a week. What has to work by then?',
  }),
]
