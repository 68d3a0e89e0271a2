/*
 * Serves the skills of a workspace, their versions, the choice of skills for each agent, and the
 * skills found on a runtime's machine. New content arrives as fields, an archive, a URL or a
 * machine's skill, and each way ends in createSkill or saveSkill. Changes to an agent's choices go
 * through choose, which checks permission and drops unknown skills. Requests to a machine are
 * answered in two steps: ask records the answer, and a later GET reads it through answerTo with
 * the same kind and runtime.
 */
import { findHere } from '../engine/find-here.ts'
import { ask, answerTo } from '../engine/jobs.ts'
import { atLeast, type WorkspaceCall } from '../engine/call.ts'
import { flag, list, optional, readFields, record, text } from '../engine/fields.ts'
import { forbidden, gone, Refusal, refuse } from '../engine/refusal.ts'
import { forMembers } from '../engine/routes.ts'
import { change, remove } from '../engine/write.ts'
import { without } from '../engine/without.ts'
import {
  createSkill,
  mayEdit,
  saveSkill,
  showSkill,
  showSummary,
  skillFromFiles,
  skillNews,
  skills,
  skillVersions,
  withName,
} from '../skills/skills.ts'
import { readZip, UnreadableArchive } from '../engine/zip.ts'
import { BROKEN_SKILL, machineSkills, machineToolServers } from '../skills/machine-skills.ts'
import { fetchSkill } from '../skills/practice-sources.ts'
import { agents, type StoredAgent } from './agents.ts'
import { runtimes, type StoredRuntime } from './runtimes.ts'

/**
 * The skill is looked up first, and only its own versions are searched. A version that is not a
 * number becomes NaN, which equals nothing, so it ends as gone.
 */
const versionOf = (call: WorkspaceCall) => {
  const version = Number(call.params['version'])
  const held = skillVersions
    .list(call.store, { parentId: findHere(call, skills).id })
    .find((one) => one.version === version)
  return held ?? gone('version')
}

const skillFields = {
  name: text(1, 100),
  description: text(0, 5000),
  content: optional(text()),
  files: optional(list(record)),
}
/**
 * Copies just the path and the content, so other fields that a client sends are dropped. Undefined
 * stays undefined, which lets the caller tell "no files sent" from an empty list.
 */
const filesIn = (files: unknown) =>
  (files as { path: string; content: string }[] | undefined)?.map(({ path, content }) => ({ path, content }))

async function importArchive(call: WorkspaceCall) {
  // A body that can't be read as a form counts as an upload without a file, and gets that refusal
  // instead of a parsing error.
  const form = await call.request?.formData().catch(() => undefined)
  const file = form?.get('file')
  if (!(file instanceof File)) return refuse(400, 'The upload has no file.', { code: 'invalid_upload' })
  try {
    const found = skillFromFiles(
      readZip(Buffer.from(await file.arrayBuffer())),
      file.name.replace(/\.(skill|zip)$/i, ''),
    )
    if (!found.ok) return refuse(422, found.reason, { reason: found.reason })
    const input = found.skill
    const held = withName(call, input.name)
    // Overwriting needs a skill of that name, the client's request for it and the right to edit.
    // If one is missing, the upload goes to createSkill.
    const overwrites = held && form?.get('on_conflict') === 'overwrite' && mayEdit(call, held)
    return overwrites
      ? { status: 'updated', skill: showSkill(call, saveSkill(call, held, input, 'import')) }
      : { status: 'created', skill: showSkill(call, createSkill(call, input, 'import')) }
  } catch (error) {
    // The refusal for an unusable skill is thrown inside this try. Without this line it would be
    // reported as a damaged archive.
    if (error instanceof Refusal) throw error
    const reason = error instanceof UnreadableArchive ? error.message : 'The archive is damaged.'
    return refuse(422, reason, { reason })
  }
}

/**
 * Admins may change each agent they find here, other members only their own.
 */
function agentOf(call: WorkspaceCall): StoredAgent {
  const agent = findHere(call, agents)
  return atLeast(call, 'admin') || agent.owner_id === call.userId ? agent : forbidden('change this agent')
}

type Choices = NonNullable<StoredAgent['skill_choices']>

/**
 * Applies one change to an agent's list of skills. The callback gets the held list, or an empty
 * one, and returns the whole new list. Ids that are not skills of this workspace are then dropped
 * without an error, which also clears out skills deleted since the last change.
 */
function choose(call: WorkspaceCall, next: (held: Choices) => Choices): void {
  const known = new Set(skills.list(call.store, { workspaceId: call.workspace.id }).map(({ id }) => id))
  change(call, agents, agentOf(call).id, {
    fields: ({ skill_choices = [] }) => ({ skill_choices: next(skill_choices).filter(({ id }) => known.has(id)) }),
    announce: ({ id }) => [{ type: 'agent:updated', payload: { agent_id: id } }],
  })
}
const idsIn = (call: WorkspaceCall) =>
  readFields({ skill_ids: list(text(1)) }, call.body, true)['skill_ids'] as string[]

/**
 * These routes name the runtime in their own parameter, so it is passed explicitly.
 */
const machine = (call: WorkspaceCall): StoredRuntime => findHere(call, runtimes, call.params['runtimeId'])

/**
 * Imports one skill from a machine. A missing skill or a name conflict is not refused with an HTTP
 * error but recorded as the job's outcome, which the client fetches by request id.
 */
function importFromMachine(call: WorkspaceCall) {
  const { id, provider } = machine(call)
  const fields = {
    skill_key: text(1),
    name: text(1, 100),
    description: optional(text(0, 5000)),
    supports_conflict: optional(flag),
    action: optional(text(1)),
    target_skill_id: optional(text(1)),
  }
  const { skill_key, name, ...input } = readFields(fields, call.body, true) as Record<string, string>
  const source = machineSkills.find(({ key }) => key === skill_key)
  // This must come before the check for a missing source, so that the broken skill gets its own
  // message.
  if (skill_key === BROKEN_SKILL)
    return ask(call, 'skill-import', id, { status: 'failed', error: 'The skill has no SKILL.md.' })
  if (!source || !name)
    return ask(call, 'skill-import', id, { status: 'failed', error: 'The skill is no longer there.' })
  // An empty description from the client is kept. Only a missing one falls back to the machine's.
  const description = input['description'] ?? source.description
  const content = `---\nname: ${name}\ndescription: ${description}\n---\n\n${source.text}\n`
  const origin = { type: 'runtime_local', provider, runtime_id: id }
  const held = withName(call, name)
  // The target must be the skill that holds the name now, so a client can't overwrite one it did
  // not choose. Both ids can be undefined and thus equal, which is why held is tested as well.
  const mayOverwrite =
    input['action'] === 'overwrite' && held?.id === input['target_skill_id'] && held && mayEdit(call, held)
  // The answer names the existing skill and says whether this user may overwrite it, which is what
  // a second request with the overwrite action needs.
  if (held && !mayOverwrite)
    return ask(call, 'skill-import', id, {
      status: 'conflict',
      conflict: { existing_skill_id: held.id, existing_created_by: held.owner_id, can_overwrite: mayEdit(call, held) },
    })
  // Only the text is imported. An overwrite passes an empty file list, while a new skill is
  // created without one.
  const skill = held
    ? saveSkill(call, held, { description, content, files: [], origin }, 'import')
    : createSkill(call, { name, description, content, origin }, 'import')
  return ask(call, 'skill-import', id, { action: held ? 'overwrite' : 'create', skill: showSkill(call, skill) })
}

export const skillRoutes = [
  forMembers('GET /api/skills', (call) =>
    skills.list(call.store, { workspaceId: call.workspace.id }).map((skill) => showSummary(call, skill)),
  ),
  forMembers('POST /api/skills', (call) =>
    showSkill(call, createSkill(call, readFields(skillFields, call.body, true) as Parameters<typeof createSkill>[1])),
  ),
  forMembers('POST /api/skills/import', importArchive),
  forMembers('POST /api/skills/import-url', (call) => {
    const { url } = readFields({ url: text(1) }, call.body, true) as { url: string }
    return showSkill(call, createSkill(call, fetchSkill(url), 'import'))
  }),
  forMembers('GET /api/skills/:id', (call) => showSkill(call, findHere(call, skills))),
  forMembers('PUT /api/skills/:id', (call) => {
    const input = readFields(skillFields, call.body, false)
    // Without files in the body, the key is left out of the input below. An empty list is truthy
    // in JavaScript and is passed on as a list of no files.
    const files = filesIn(input['files'])
    return showSkill(call, saveSkill(call, findHere(call, skills), { ...input, ...(files && { files }) }))
  }),
  forMembers('DELETE /api/skills/:id', (call) =>
    call.store.commit(() => {
      // The right to edit is checked within remove, so the versions are touched only after the
      // skill itself could be removed. One commit covers both.
      const held = remove(call, skills, findHere(call, skills).id, {
        may: (skill) => mayEdit(call, skill),
        announce: (skill) => skillNews(skill, 'deleted'),
      })
      for (const version of skillVersions.list(call.store, { parentId: held.id }))
        skillVersions.remove(call.store, version)
    }),
  ),
  forMembers('POST /api/skills/:id/refresh', (call) => {
    const held = findHere(call, skills)
    // Checked before fetchSkill is called, so somebody without the right to edit causes no fetch.
    if (!mayEdit(call, held)) forbidden('change this skill')
    return showSkill(
      call,
      saveSkill(call, held, fetchSkill(held.origin?.source_url ?? '', held.version + 1), 'refresh'),
    )
  }),
  forMembers('GET /api/skills/:id/versions', (call) =>
    skillVersions
      .list(call.store, { parentId: findHere(call, skills).id })
      .toReversed()
      .map(({ owner_id, ...version }) => ({
        restored_from_version: null,
        ...without(version, 'parent_id', 'content', 'files', 'revision'),
        created_by: owner_id,
      })),
  ),
  forMembers('GET /api/skills/:id/versions/:version', (call) => {
    // The list of versions leaves out content and files, so a client gets them here, one version
    // at a time.
    const { content, files } = versionOf(call)
    return { content, files }
  }),
  forMembers('POST /api/skills/:id/versions/:version/restore', (call) => {
    // The old content is saved as a further change, with the number it came from. The versions in
    // between are not removed.
    const { version, content, files } = versionOf(call)
    return showSkill(call, saveSkill(call, findHere(call, skills), { content, files }, 'restore', version))
  }),

  forMembers('POST /api/agents/:id/skills', (call) => {
    // Skills already held keep their switch. If a is held but off, adding a and b leaves a off and
    // appends b switched on.
    const added = idsIn(call)
    choose(call, (held) => [
      ...held,
      ...added.filter((id) => held.every((one) => one.id !== id)).map((id) => ({ id, enabled: true })),
    ])
  }),
  forMembers('PUT /api/agents/:id/skills', (call) => {
    // The new list replaces the old one, in the order sent. With a off and b on, sending b and c
    // keeps b as it was, adds c switched on and drops a.
    const wanted = idsIn(call)
    choose(call, (held) => wanted.map((id) => held.find((one) => one.id === id) ?? { id, enabled: true }))
  }),
  forMembers('DELETE /api/agents/:id/skills/:skillId', (call) =>
    choose(call, (held) => held.filter(({ id }) => id !== call.params['skillId'])),
  ),
  forMembers('PUT /api/agents/:id/skills/:skillId/enabled', (call) => {
    // For a skill that the agent doesn't hold, the list stays as it is.
    const { enabled } = readFields({ enabled: flag }, call.body, true) as { enabled: boolean }
    choose(call, (held) => held.map((one) => (one.id === call.params['skillId'] ? { ...one, enabled } : one)))
  }),
  forMembers('PUT /api/agents/:id/runtime-skills', (call) => {
    const fields = { runtime_id: text(1), root: text(), key: text(1), plugin: optional(text()), enabled: flag }
    const { enabled, ...skill } = readFields(fields, call.body, true) as {
      enabled: boolean
      runtime_id: string
      root: string
      key: string
    }
    // The provider comes from the stored runtime, not from the request. A runtime that isn't found
    // leaves it empty.
    const { provider = '' } = runtimes.find(call.store, skill.runtime_id) ?? {}
    change(call, agents, agentOf(call).id, {
      fields({ disabled_runtime_skills = [] }) {
        // The agent stores only the skills that are switched off, identified by runtime, root and
        // key together. The matching entry is removed first in either case, so enabling means
        // leaving it out, and disabling twice still gives one entry.
        const others = disabled_runtime_skills.filter(
          ({ runtime_id, root, key }) => runtime_id !== skill.runtime_id || root !== skill.root || key !== skill.key,
        )
        return { disabled_runtime_skills: enabled ? others : [...others, { ...skill, provider }] }
      },
      announce: ({ id }) => [{ type: 'agent:updated', payload: { agent_id: id } }],
    })
  }),

  forMembers('POST /api/runtimes/:runtimeId/local-skills', (call) => {
    const { id, provider } = machine(call)
    const held = machineSkills.map(({ key, name, description, files: file_count }) => {
      const root = '~/.practice/skills'
      const source_path = `${root}/${key}`
      return { key, name, description, provider, root, source_path, file_count, can_disable: true }
    })
    // The kind and the runtime id must be the same as in the GET route below, which looks up this
    // answer.
    return ask(call, 'skills', id, {
      skills: held,
      supported: true,
      mcp_servers: machineToolServers,
      mcp_supported: true,
    })
  }),
  forMembers('GET /api/runtimes/:runtimeId/local-skills/:requestId', (call) =>
    answerTo(call, 'skills', machine(call).id, call.params['requestId']),
  ),
  forMembers('POST /api/runtimes/:runtimeId/local-skill-imports', importFromMachine),
  forMembers('GET /api/runtimes/:runtimeId/local-skill-imports/:requestId', (call) =>
    answerTo(call, 'skill-import', machine(call).id, call.params['requestId']),
  ),
]
