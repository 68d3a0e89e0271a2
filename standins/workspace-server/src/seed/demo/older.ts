/*
 * Turns a compact list into full demo issues, where a line needs little more than a title, two
 * names and a project. While the module loads, the array calls the helper once per line from top
 * to bottom, and a counter shared by these calls hands out the numbers. The number alone gives the
 * age of the issue, and the age gives the times of its comments and of the agent's run. The result
 * is plain data with ages in hours, so it doesn't depend on the current time and nothing is stored
 * here. Numbers and ages follow from the position in the list.
 */
import type { LabelKey, ProjectKey } from './catalog.ts'
import type { DemoIssue } from './issue.ts'
import type { ActorKey, PersonKey } from './people.ts'

/**
 * The optional rest of a line. Whoever leaves it out gets a finished issue without description,
 * comments, run or priority. `text` is copied as it is, `said` becomes the comments and `did` the
 * run with its reply. Only people can speak in `said`, because its type allows no agents; the
 * words of an agent belong in `did`. Use `did` only where the second name of the line is an agent,
 * as all present lines do, since the type of that name also admits people.
 */
interface Told {
  text?: string
  /** Comments that were written a day after the issue was created. */
  said?: [PersonKey, string][]
  /** The result that the agent reported. */
  did?: string
  /**
   * Takes its type from `DemoIssue`, so both accept the same values. Lines set it only for "high"
   * and "urgent". For the others the key is missing from the issue altogether, which leaves the
   * choice of a default to the code that reads the list.
   */
  priority?: DemoIssue['priority']
  /**
   * "done" when left out. The lines that set it all say "cancelled", often with a comment in
   * `said` that gives the reason. It is a plain string, so the compiler doesn't notice a misspelt
   * status.
   */
  status?: string
}

/** Issues with lower numbers were created ten hours apart. */
export const firstOfTheMonth = 366
/**
 * The age of an issue in hours, derived from its number. Number 366 is 718 hours old, just under
 * 30 days, and each lower number adds ten hours: 365 gives 728 and 356 gives 818. A lower number
 * is therefore always older, which keeps numbers and creation times in the same order. The formula
 * is meant for numbers up to 366. Above that the age keeps shrinking, and from 438 on it would be
 * negative, which means a creation in the future.
 */
export const hoursSince = (number: number): number => 718 + (firstOfTheMonth - number) * 10

/**
 * The number that was handed out last. It starts at 366, which itself is not used here, because
 * the helper subtracts before it reads: the first line of the list becomes 365. The variable lives
 * as long as the module and is never reset, so each further call to the helper takes another
 * number. It must be declared before the list, which is built while the module loads and would
 * otherwise read it too early.
 */
let next = firstOfTheMonth
/** The list goes back in time, so the numbers decrease from one line to the next. */
function old(
  title: string,
  [by, to]: [PersonKey, ActorKey],
  project: ProjectKey,
  labels: LabelKey[] = [],
  { text, said = [], did, priority, status = 'done' }: Told = {},
): DemoIssue {
  // This side effect makes the order of the lines part of the data. Inserting or removing a line
  // in the middle shifts the number of each line below it by one and its age by ten hours.
  // References to these issues by number elsewhere would then point to a different issue. A new
  // line at the end leaves the others as they are. For the same reason the helper shouldn't be
  // called for anything that doesn't end up in the list.
  next -= 1
  // Everything else is timed from this value, and a smaller number of hours means later. The
  // fourth line, about the map after a restart, has number 362 and is 758 hours old, so its run is
  // 756 hours old: the agent began two hours after the issue was written. The eighth line, about
  // sorting by road, has number 358 and is 798 hours old. Its two comments are 778 and 777 hours
  // old, that is 20 and 21 hours after the issue.
  const born = hoursSince(next)
  // Optional parts are spread in only when they have a value, so an issue without text, priority
  // or run lacks these keys instead of holding undefined. An empty string counts as missing too.
  // `labels` and `talk` are always there, if need be as empty lists. Comments form a single
  // thread: the first stands alone and all later ones answer index 0, not the one before them. In
  // the last line, about the plans for autumn, both Ingrid and Jonas thus answer Priya. The order
  // of `said` must be the order in time, since each comment is placed an hour after the previous
  // one.
  return {
    number: next,
    title,
    by,
    to,
    project,
    labels,
    status,
    ...(text && { text }),
    ...(priority && { priority }),
    ...(did && { run: { ago: born - 2, reply: did } }),
    talk: said.map(([speaker, words], index) => ({
      ago: born - 20 - index,
      by: speaker,
      text: words,
      ...(index > 0 && { answers: 0 }),
    })),
  }
}

/** The issues of the three months before the last one. Nearly all are done, and are mostly of use for testing the search. */
export const older: DemoIssue[] = [
  old('Technicians see a visit twice after the clocks change', ['priya', 'tomas'], 'mobile', ['bug'], {
    text: 'The visit between two and three in the morning is there in both hours.',
    said: [
      ['tomas', 'We stored local times there. Now it is the moment itself, and the phone says which hour that is.'],
    ],
  }),
  old('Send the invoice to two addresses', ['elodie', 'yuki'], 'billing', ['customer']),
  old('Warn when a certificate of a technician runs out', ['ingrid', 'mira'], 'dispatch', [], {
    text: 'Gas, electricity and lifts have their own. Eight weeks before is early enough to book the course.',
  }),
  old('Map shows yesterday’s position after a restart', ['siyuan', 'pico'], 'mobile', ['bug'], {
    did: 'The last position was read from the cache without looking at its time. Anything older than ten minutes is grey now, with the time beside it.',
  }),
  old('Rückgängig nach dem Löschen eines Kunden', ['jonas', 'tomas'], 'billing', ['design'], {
    text: 'Zweimal in diesem Monat musste die Sicherung zurückgespielt werden. Zehn Sekunden zum Zurücknehmen würden reichen.',
  }),
  old('Show the building’s entrance on the map', ['marco', 'siyuan'], 'mobile', ['customer']),
  old('One login for all branches', ['olga', 'samuel'], 'dispatch', ['security'], { priority: 'high' }),
  old('Sort visits by road, not by distance', ['ingrid', 'mira'], 'dispatch', [], {
    text: 'Across the fjord it is 900 metres, or 74 kilometres. The planner takes the 900 metres.',
    said: [
      ['mira', 'It asks the road service now, once for each pair, and remembers the answer for a week.'],
      ['ingrid', 'First morning without a phone call from the wrong side of the water.'],
    ],
  }),
  old('Back button closes the app', ['priya', 'fern'], 'mobile', ['bug'], {
    did: 'It closes the open sheet first, then goes back one screen, and leaves the app only from the day view.',
  }),
  old('領収書に担当者名を印字する', ['yuki', 'yuki'], 'billing'),
  old('Count visits that were moved more than twice', ['mira', 'ana'], 'dispatch'),
  old('Upload a signature made on paper', ['lena', 'priya'], 'offline', ['customer']),
  old('Search finds deleted customers', ['elodie', 'fern'], 'billing', ['bug'], {
    did: 'They were still in the search index. It forgets them within a minute, and I removed the 412 that were left over.',
  }),
  old('Shorter names for the tabs on small screens', ['ana', 'ana'], 'mobile', ['design']),
  old('Limit how often one address can ask for a code', ['samuel', 'samuel'], 'mobile', ['security'], {
    priority: 'high',
  }),
  old('Ask technicians how the day was', ['ingrid', 'ana'], 'mobile', ['design'], {
    status: 'cancelled',
    said: [['priya', 'They would rather go home. I asked eleven of them.']],
  }),
  old('Split a visit between two technicians', ['mira', 'tomas'], 'dispatch', ['design'], {
    text: 'Lifts need two people, and both need the time on their sheet.',
  }),
  old('Change the order of photos', ['marco', 'siyuan'], 'mobile', ['customer']),
  old('Slow start when the phone has 4 GB of photos', ['priya', 'pico'], 'offline', ['performance'], {
    did: 'We counted all photos at the start to show a number nobody looks at. Without it the app starts in 1.4 s instead of 6.2 s on the Nokia.',
  }),
  old('Say which filter hides the visit', ['haneul', 'ana'], 'dispatch', ['design']),
  old('Дата на накладной в американском формате', ['olga', 'yuki'], 'billing', ['bug']),
  old('Import price lists from a spreadsheet', ['elodie', 'yuki'], 'billing', [], {
    text: 'Suppliers send them in spring and autumn. Typing them in takes two people a week.',
    said: [['elodie', '1,900 prices in four minutes, and it told me about the three that had a comma too many.']],
  }),
  old('Retry photos that failed while the phone was hot', ['priya', 'fern'], 'offline', ['sync']),
  old('Keep the search words when going back', ['siyuan', 'siyuan'], 'mobile'),
  old('Answer for customers who write at night', ['mira', 'otis'], 'dispatch', ['docs'], { status: 'cancelled' }),
  old('Show who is on holiday in the planner', ['ingrid', 'haneul'], 'dispatch'),
  old('Visits API: say which field was wrong', ['samuel', 'fern'], 'dispatch', ['api'], {
    did: 'The answer names the field and what it must be. The three largest callers had been sending the same wrong date for months.',
  }),
  old('Font of the invoice has no ł and ő', ['tomas', 'yuki'], 'billing', ['bug']),
  old('Wake the screen when a visit begins', ['marco', 'pico'], 'mobile', ['customer']),
  old('One list of all open questions to customers', ['jonas', 'mira'], 'dispatch', ['customer']),
  old('Delete test customers from last year', ['samuel', 'atlas'], 'billing', [], {
    did: 'All 8,214 are gone. Six had real invoices in spite of their names; I left those and listed them in the description.',
  }),
  old('지도에서 한국어 주소가 잘려 보임', ['haneul', 'siyuan'], 'mobile', ['bug']),
  old('Show the price before the technician confirms it', ['elodie', 'ana'], 'billing', ['design', 'customer']),
  old('Photos turn sideways in the report', ['lena', 'siyuan'], 'mobile', ['bug']),
  old('Move the queue to its own database', ['samuel', 'atlas'], 'dispatch', ['performance'], {
    priority: 'high',
    text: 'A long report must never again keep a technician from getting the next visit.',
    did: 'Moved at 03:10 with 14 seconds of waiting and nothing lost. The main database is at 40 % instead of 75 % at noon.',
  }),
  old('Say “today” and “tomorrow” instead of dates', ['ana', 'ana'], 'mobile', ['design']),
  old('Repeat a visit every second Tuesday', ['ingrid', 'tomas'], 'dispatch'),
  old('Ask again before 200 messages go out', ['mira', 'ana'], 'dispatch', ['design'], {
    text: 'On Friday we told everybody in Bergen that their visit was cancelled. It was one visit.',
    priority: 'urgent',
    said: [
      ['ana', 'It now says how many people get it, and the button says the same number.'],
      ['jonas', 'I have called the eleven who were angry. Nine have forgiven us.'],
    ],
  }),
  old('Fold long lists of parts', ['marco', 'priya'], 'mobile'),
  old('Reports in the language of whoever reads them', ['olga', 'tomas'], 'billing'),
  old('Battery is empty by three in the afternoon', ['priya', 'pico'], 'mobile', ['performance'], {
    priority: 'high',
    did: 'The position was asked for every second, also while driving. Every 30 seconds is enough to look right on the map, and a day costs 21 % instead of 64 %.',
  }),
  old('Link from the invoice to the visit', ['yuki', 'yuki'], 'billing'),
  old('Undo for a wrong status', ['siyuan', 'fern'], 'mobile', ['design']),
  old('Keep two years of history on the phone', ['tomas', 'tomas'], 'offline', ['customer'], {
    status: 'cancelled',
    said: [['tomas', 'Two months are enough for everyone we asked. The rest is one tap away.']],
  }),
  old('Write down how we name things', ['ana', 'ana'], 'mobile', ['docs']),
  old('Planner forgets the lunch break', ['ingrid', 'mira'], 'dispatch', ['bug'], {
    said: [['ingrid', 'Nobody has complained about it since Tuesday, which is a first.']],
  }),
  old('Pay by instalments', ['elodie', 'yuki'], 'billing', ['customer']),
  old('Wrong tax on the Åland islands', ['jonas', 'yuki'], 'billing', ['bug']),
  old('Sign out of lost phones from the office', ['samuel', 'samuel'], 'mobile', ['security'], { priority: 'high' }),
  old('Draw on a photo', ['lena', 'siyuan'], 'mobile', ['customer'], {
    text: 'An arrow to the valve is worth more than any description of where the valve is.',
  }),
  old('The two sync journals disagree after a crash', ['tomas', 'fern'], 'offline', ['bug', 'sync'], {
    priority: 'urgent',
    did: 'They were written one after the other, and a crash between the two left them apart. It is one write now. I replayed 30 real crashes; all of them heal.',
    said: [['tomas', 'Two years I have been looking for this one.']],
  }),
  old('List of visits jumps while reading it', ['haneul', 'ana'], 'dispatch', ['bug']),
  old('Addresses without a street', ['olga', 'haneul'], 'dispatch', ['customer'], {
    text: 'В деревнях есть только номер дома. Форма требует улицу, и люди пишут туда «нет».',
  }),
  old('Compare this month with the one before', ['jonas', 'ana'], 'billing', ['design']),
  old('Cheaper map tiles', ['samuel', 'atlas'], 'mobile', [], {
    did: 'Most of the cost came from zooming in and out. Tiles are kept for a month now, and the bill falls from 1,140 € to 380 €.',
  }),
  old('Remind customers to lock up the dog', ['ingrid', 'ingrid'], 'dispatch', ['customer']),
  old('Read out the next address while driving', ['priya', 'siyuan'], 'mobile', ['accessibility']),
  old('见到访客时显示上次的备注', ['siyuan', 'priya'], 'mobile', [], {
    text: '技师到达前最想知道的是：上次来的人写了什么。现在要点三次才能看到。',
  }),
  old('Close the books on the last working day', ['elodie', 'yuki'], 'billing'),
  old('Colours of the calendar for colour-blind people', ['ana', 'ana'], 'dispatch', ['accessibility', 'design']),
  old('Send large reports as a link', ['olga', 'tomas'], 'billing'),
  old('Nobody sees that the server is down', ['samuel', 'atlas'], 'dispatch', [], {
    did: 'The status page is checked from outside every minute now, and the person on call gets a message after the second miss.',
  }),
  old('Confirm a visit by text message', ['mira', 'tomas'], 'dispatch', ['customer'], {
    said: [['mira', 'Seven in ten answer within an hour. With mail it was two.']],
  }),
  old('Settings are too far down', ['siyuan', 'ana'], 'mobile', ['design']),
  old('Le bouton « Annuler » annule la visite', ['elodie', 'ana'], 'mobile', ['bug', 'design'], {
    text: 'On voulait fermer la fenêtre, et le client a reçu un message d’annulation.',
    priority: 'high',
  }),
  old('Show what was changed since the last sync', ['tomas', 'fern'], 'offline', ['sync']),
  old('Archive customers who have moved away', ['jonas', 'elodie'], 'billing'),
  old('Photos of meters are read wrongly', ['lena', 'pico'], 'mobile', ['customer'], { status: 'cancelled' }),
  old('Two people named the same bug “flicker”', ['haneul', 'otis'], 'mobile', ['docs'], { status: 'cancelled' }),
  old('Keep the planner usable with 400 technicians', ['ingrid', 'atlas'], 'dispatch', ['performance'], {
    did: 'Only the rows on the screen are drawn. With 400 technicians a drag takes 9 ms instead of 310 ms.',
  }),
  old('Emergency number on every screen', ['marco', 'ana'], 'mobile', ['customer']),
  old('Refuse dates in the past', ['priya', 'priya'], 'dispatch', ['bug']),
  old('Invoice numbers must have no gaps', ['yuki', 'yuki'], 'billing', ['bug'], {
    text: '欠番があると税務署から問い合わせが来ます。取り消した請求書にも番号を残してください。',
    priority: 'high',
  }),
  old('Find out who changed the address', ['olga', 'samuel'], 'dispatch', ['security']),
  old('Larger buttons for people with gloves', ['marco', 'ana'], 'mobile', ['accessibility']),
  old('Sync notes before photos', ['tomas', 'tomas'], 'offline', ['sync', 'performance']),
  old('Shared inbox for the evening shift', ['ingrid', 'haneul'], 'dispatch'),
  old('Copy last week’s plan', ['ingrid', 'mira'], 'dispatch', ['design']),
  old('Pictures in mails are blocked', ['elodie', 'otis'], 'billing', ['bug'], { status: 'cancelled' }),
  old('Tell customers when the technician is ten minutes away', ['mira', 'siyuan'], 'mobile', ['customer'], {
    text: 'They stand at the window from eight o’clock on.',
    said: [['lena', 'My mother noticed. She thought I had told you.']],
  }),
  old('Old phones cannot open the new certificate', ['priya', 'samuel'], 'mobile', ['bug', 'security'], {
    priority: 'urgent',
  }),
  old('Hours of two branches are added together', ['olga', 'yuki'], 'billing', ['bug']),
  old('Make the day view printable', ['ingrid', 'ana'], 'dispatch'),
  old('Write a test for every time zone we sell in', ['tomas', 'fern'], 'offline', [], {
    did: 'There are 23 of them. Three tests failed at once, all on the day when summer time ends; those are repaired too.',
  }),
  old('Customer list loads twice', ['haneul', 'fern'], 'billing', ['performance']),
  old('Change the owner of a project', ['jonas', 'samuel'], 'dispatch'),
  old('Ferry prices in the travel costs', ['ingrid', 'yuki'], 'billing'),
  old('Test the app in airplane mode', ['priya', 'pico'], 'offline', [], {
    did: '41 of 44 screens work. The three that do not are the map search, the price list and signing in, and each of them says so now.',
  }),
  old('Shorten the contract to one page', ['jonas', 'jonas'], 'billing', ['docs']),
  old('Show the weather at the place of the visit', ['siyuan', 'siyuan'], 'mobile'),
  old('Kunden ohne E-Mail-Adresse bekommen keine Rechnung', ['jonas', 'elodie'], 'billing', ['bug'], {
    text: 'Es sind 61, und sie wundern sich über die Mahnung. Bitte als Brief.',
  }),
  old('Group parts by the room they are for', ['marco', 'priya'], 'mobile', ['customer']),
  old('Rename the two “Done” buttons', ['ana', 'ana'], 'mobile', ['design']),
  old('Half-hour visits look like a line', ['ingrid', 'ana'], 'dispatch', ['design']),
  old('Rotate logs before the disk is full', ['samuel', 'atlas'], 'dispatch', [], {
    did: 'Logs are packed after a day and deleted after 30. The disk of build-02 went from 96 % to 31 %.',
  }),
  old('Keep the phone’s language after an update', ['haneul', 'siyuan'], 'mobile', ['bug']),
  old('Accept invoices from subcontractors', ['elodie', 'yuki'], 'billing'),
  old('Tell a colleague’s visit from my own', ['priya', 'ana'], 'mobile', ['design']),
  old('Sync while charging', ['tomas', 'fern'], 'offline', ['sync']),
  old('Stop asking for the position at night', ['priya', 'pico'], 'mobile', ['security']),
  old('Offer three times instead of one', ['mira', 'tomas'], 'dispatch', ['customer']),
  old('Rebuild the help pages', ['ana', 'otis'], 'mobile', ['docs'], { status: 'cancelled' }),
  old('Make the first visit of the day start at the depot', ['ingrid', 'mira'], 'dispatch'),
  old('One sentence for every error', ['ana', 'priya'], 'mobile', ['design', 'docs'], {
    text: 'We have 214 messages. 90 of them say “Something went wrong”.',
  }),
  old('Count the kilometres of private trips apart', ['olga', 'yuki'], 'billing'),
  old('Check the back-up of the photo store', ['samuel', 'atlas'], 'offline', ['security'], {
    did: 'One folder was left out since the move in spring: 12,400 photos, all still there and now saved as well.',
  }),
  old('Ask for a reason when the price changes', ['elodie', 'ana'], 'billing'),
  old('Decide what to build in autumn', ['mira', 'mira'], 'dispatch', ['docs'], {
    text: 'Three things, not eleven. What would technicians miss if we did not build it?',
    said: [
      ['priya', 'Offline. Everything else they can work around.'],
      ['ingrid', 'The planner on Monday mornings.'],
      ['jonas', 'Invoices that are right the first time.'],
    ],
  }),
]
