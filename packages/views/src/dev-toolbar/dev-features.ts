/*
 * Fixes the set of features and derives their commands once, when the module loads. The panel
 * matches commands to features by object identity, so both constants must hold the same feature
 * objects.
 */
import { devCommands, type DevFeature } from './dev-feature.ts'
import { errors } from './features/errors.ts'
import { promptSession } from './features/prompt-session.ts'
import { queryCache } from './features/query-cache.ts'
import { sourceSurvey } from './features/source-survey.ts'
import { starPrompt } from './features/star-prompt.ts'
import { whatsNewDeck } from './features/whats-new-deck.ts'

/** The features in the development toolbar, in display order. */
export const DEV_FEATURES: DevFeature[] = [promptSession, whatsNewDeck, starPrompt, sourceSurvey, queryCache, errors]
export const DEV_COMMANDS = devCommands(DEV_FEATURES)
