/**
 * Lists the tasks of the rowing club, oldest first. The order matters: the seeding code derives
 * the age, the creator and the assignee of each issue from its position, so inserting or moving an
 * entry changes those of others. Text and comment may be left out.
 */
export const club: { title: string; text?: string; status: string; comment?: string }[] = [
  {
    title: 'Repair the slipway before the ice comes',
    status: 'done',
    comment: 'Three planks and a long Saturday. It holds.',
  },
  {
    title: 'New oars for the juniors',
    text: 'Four pairs. The old ones are older than the juniors.',
    status: 'in_progress',
  },
  { title: 'Ask the town about the broken lamp', status: 'todo' },
  {
    title: 'Book the hall for the spring party',
    status: 'todo',
    comment: 'The big one is taken on the 20th. Shall we take the 27th?',
  },
  { title: 'Sauna rota for December', status: 'in_progress' },
  {
    title: 'Write to members who have not paid',
    text: 'Kindly. It is eleven people, and seven of them always forget.',
    status: 'todo',
  },
  { title: 'Safety course for new coxes', status: 'backlog' },
  { title: 'Lost: one left boot, size 43', status: 'todo', comment: 'Found it. In the boat. Nobody knows why.' },
]
