/*
 * Answers a request to the agent builder with a fixed sentence and a JSON proposal between
 * agent_draft tags. The same content is read twice: decodeBuilderInput yields the user's request,
 * and inputOf yields the current draft, the models and the skills on offer.
 */
import { decodeBuilderInput } from '@quorvel/core/agents/builder/builder-input.ts'

interface Input {
  current_draft?: { name?: string }
  available_runtime_models?: { id: string }[] | null
  available_workspace_skills?: { id: string; name: string; description?: string }[]
}

/**
 * The JSON reaches from the first brace to the end of the content, so other text may precede it
 * but not follow it. If parsing fails, the proposal is made from the request alone.
 */
function inputOf(content: string): Input {
  try {
    return JSON.parse(content.slice(content.indexOf('{'))) as Input
  } catch {
    return {}
  }
}

/**
 * Shorter words are ignored, so that "the" or "with" doesn't select a skill. "Plan ferry trips"
 * gives "ferry" and "trips".
 */
const wordsOf = (text: string): string[] => text.toLowerCase().match(/\p{L}{5,}/gu) ?? []

const NAMES = ['Juniper', 'Basil', 'Robin', 'Clover', 'Wren']

/**
 * The reply of the agent builder. It has no model, so it reuses the user's words and picks skills that share a
 * word with them. "practice:unreadable" and "practice:unclosed" make its proposal invalid.
 */
export function proposeAgent(content: string): string {
  const asked = decodeBuilderInput(content)
  const { current_draft, available_runtime_models, available_workspace_skills = [] } = inputOf(content)
  const words = wordsOf(asked)
  const skills = available_workspace_skills.filter(({ name, description = '' }) =>
    wordsOf(`${name} ${description}`.replaceAll('-', ' ')).some((word) => words.includes(word)),
  )
  const [model] = available_runtime_models ?? []
  // An empty draft name also falls back to the list: a request of 12 characters takes index 12 % 5
  // = 2, "Robin".
  const proposal = JSON.stringify({
    name: current_draft?.name || NAMES[asked.length % NAMES.length],
    description: asked.split(/[.\n]/)[0]?.slice(0, 200),
    instructions: asked,
    conversation_starters: [
      { label: 'What is new?', prompt: 'Say in three sentences what has happened since yesterday.' },
    ],
    skill_ids: skills.slice(0, 2).map(({ id }) => id),
    ...(model && { model: model.id }),
  })
  const said = 'I am a practice agent, so I have put your own words into the form.\n\n'
  // Cutting off the last nine characters takes the closing brace with it, so the tags are complete
  // but the JSON isn't.
  if (asked.includes('practice:unreadable')) return `${said}<agent_draft>${proposal.slice(0, -9)}</agent_draft>`
  if (asked.includes('practice:unclosed')) return `${said}<agent_draft>${proposal}`
  return `${said}<agent_draft>${proposal}</agent_draft>`
}
