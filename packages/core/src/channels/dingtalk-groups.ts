/*
 * Selects the DingTalk groups that contain a given bot installation and puts together what those
 * groups say about the bot. Both functions match entries by installation id and work on the same
 * list of groups, without changing it.
 */
import type { DingTalkGroup, DingTalkGroupBot } from '../api/endpoints/channels.ts'
import { byCodeUnits } from '../lib/by-code-units.ts'

/**
 * Pairs a group with this bot's own entry in it, so that sorting can read the bot's activity next
 * to the group's title.
 */
export interface BotGroup {
  group: DingTalkGroup
  bot: DingTalkGroupBot
}

/** A bot's groups: the most recently active first, then inactive ones by title. */
export function groupsOfBot(groups: readonly DingTalkGroup[], installationId: string): BotGroup[] {
  // A missing or unreadable date parses to NaN, which would break the comparison, so it becomes
  // -Infinity and sorts after every real date.
  const activity = ({ bot }: BotGroup) => Date.parse(bot.last_active_at ?? '') || -Infinity
  return groups
    .flatMap((group): BotGroup[] => {
      const bot = group.bots.find(({ installation_id }) => installation_id === installationId)
      return bot ? [{ group, bot }] : []
    })
    .toSorted((one, other) => {
      const [oneTime, otherTime] = [activity(one), activity(other)]
      // The times are compared, not subtracted, because -Infinity minus -Infinity is NaN.
      if (oneTime !== otherTime) return otherTime > oneTime ? 1 : -1
      const [oneTitle, otherTitle] = [one.group.conversation_title, other.group.conversation_title]
      // A group without a title goes after those with one. The id below breaks the remaining ties,
      // so the order doesn't depend on the input.
      if (oneTitle !== otherTitle) return !oneTitle ? 1 : !otherTitle ? -1 : byCodeUnits(oneTitle, otherTitle)
      return byCodeUnits(one.group.conversation_id, other.group.conversation_id)
    })
}

/** Finds a bot's name in its groups, or the reason why DingTalk doesn't give one. */
export function getDingTalkBotIdentity(
  groups: readonly DingTalkGroup[],
  installationId: string,
): DingTalkGroupBot | undefined {
  const bots = groups.flatMap((group) => group.bots.filter((bot) => bot.installation_id === installationId))
  // An entry with a name is preferred, but without one the first entry still serves to carry the
  // issue.
  const shown = bots.find(({ bot_name }) => bot_name) ?? bots[0]
  if (!shown) return undefined
  const issue = bots.find(({ bot_identity_issue }) => bot_identity_issue)?.bot_identity_issue
  // The issue may come from another group than the name, so it is copied onto a new object and the
  // group's own entry stays as it was.
  return issue ? { ...shown, bot_identity_issue: issue } : shown
}
