import { z } from 'zod'
import { ApiError } from '../api-error.ts'
import type { Http } from '../http.ts'
import { flag, listOf, maybe, number, numberOrNull, record, text, textOrNull } from './fields.ts'
import { bodyOf, callsOf, orElse, orFail } from './shapes.ts'

/**
 * Strict, unlike most fields. A save sends the whole skill back, so a text or file that was replaced by an empty
 * fallback would be deleted. Servers may omit empty values.
 */
const savedText = z
  .string()
  .nullish()
  .transform((value) => value ?? '')
const savedList = <Row extends z.ZodType>(row: Row) =>
  z
    .array(row)
    .nullish()
    .transform((rows) => rows ?? [])

const SkillFileSchema = record({ id: text, path: z.string(), content: savedText })
const SkillLabelSchema = record({ id: z.string(), name: text, color: text })

export type SkillOrigin = z.infer<typeof SkillOriginSchema>
const SkillOriginSchema = record({
  /** "manual", "runtime_local", "clawhub", "skills_sh", "github", "skillhub" or a newer, unknown type. */
  type: text,
  /** Only set for skills from a machine: the agent program to which the skill belonged, and the runtime. */
  provider: maybe(z.string()),
  runtime_id: maybe(z.string()),
  /** Only set for skills from the web: the URL of the source. */
  source_url: maybe(z.string()),
})

/** Instructions for agents: one Markdown text, and the files that it refers to. */
export type Skill = z.infer<typeof SkillSchema>
export const SkillSchema = record({
  id: z.string(),
  workspace_id: text,
  name: text,
  description: text,
  /** The complete SKILL.md, including frontmatter. */
  content: savedText,
  /** Every save gives the files new ids, so identify a file by its path. */
  files: savedList(SkillFileSchema),
  labels: listOf(SkillLabelSchema),
  origin: maybe(SkillOriginSchema),
  created_by: textOrNull,
  created_at: text,
  updated_at: text,
})
const skill = orFail(SkillSchema, 'Invalid skill response')

/** A skill without its texts, as lists return it. */
export type SkillSummary = z.infer<typeof SkillSummarySchema>
const SkillSummarySchema = record({
  id: z.string(),
  workspace_id: text,
  name: text,
  description: text,
  labels: listOf(SkillLabelSchema),
  origin: maybe(SkillOriginSchema),
  created_by: textOrNull,
  created_at: text,
  updated_at: text,
})
export const SkillSummaryListSchema = z.array(SkillSummarySchema)
export type SkillFile = Skill['files'][number]

export type SkillVersionSummary = z.infer<typeof SkillVersionSummarySchema>
const SkillVersionSummarySchema = record({
  id: text,
  version: z.number(),
  source: text,
  restored_from_version: numberOrNull,
  created_by: textOrNull,
  created_at: text,
})
const SkillVersionListSchema = z.array(SkillVersionSummarySchema)
const SkillVersionDetailSchema = record({
  content: savedText,
  files: savedList(record({ path: z.string(), content: savedText })),
})

const SkillImportResultSchema = record({ status: text, skill: maybe(z.unknown()), reason: text })

/** A runtime's own skills. Poll it while the status is "pending" or "running". */
export type LocalSkillList = z.infer<typeof LocalSkillListSchema>
const LocalSkillListSchema = record({
  id: text,
  status: z.string(),
  error: maybe(z.string()),
  skills: listOf(
    record({
      key: z.string(),
      name: text,
      description: text,
      provider: text,
      source_path: text,
      /** The folder in which the key is unique. Without it, the skill can't be switched off. */
      root: maybe(z.string()),
      /** The plugin that contains the skill. */
      plugin: maybe(z.string()),
      file_count: number,
      can_disable: flag,
    }),
  ),
  supported: flag,
  mcp_servers: listOf(z.unknown()),
  mcp_supported: flag,
})
const localSkills = orFail(LocalSkillListSchema, 'Invalid local skill list response')

/** The import of a runtime's skill into the workspace. Poll it while the status is "pending" or "running". */
export type LocalSkillImport = z.infer<typeof LocalSkillImportSchema>
const LocalSkillImportSchema = record({
  id: text,
  status: z.string(),
  error: maybe(z.string()),
  conflict: maybe(record({ existing_skill_id: text, existing_created_by: textOrNull, can_overwrite: flag })),
  skill: maybe(SkillSchema),
  action: maybe(z.string()),
})
const localSkillImport = orFail(LocalSkillImportSchema, 'Invalid local skill import response')

export interface SkillUpdate {
  name?: string
  description?: string
  content?: string
  files?: { id?: string; path: string; content: string }[]
}

export interface RuntimeSkillChoice {
  runtime_id: string
  root: string
  key: string
  name: string
  plugin?: string
  enabled: boolean
}

export interface RuntimeLocalSkillImportRequest {
  skill_key: string
  name: string
  description?: string
  supports_conflict: boolean
  action?: 'overwrite'
  target_skill_id?: string
}

export function skillsEndpoints(http: Http) {
  const { create, open, read, send } = callsOf(http)
  return {
    /** With `requireValidResponse`, an invalid response fails instead of returning an empty list. */
    listSkills: (options: { workspaceSlug?: string | null; requireValidResponse?: boolean } = {}) =>
      read(
        'GET /api/skills',
        options.requireValidResponse
          ? orFail(SkillSummaryListSchema, 'Invalid skill list response')
          : orElse(SkillSummaryListSchema, []),
        { workspaceSlug: options.workspaceSlug },
      ),

    getSkill: (id: string) => read('GET /api/skills/:id', skill, { id }),

    createSkill: (input: { name: string; description: string }) => create('POST /api/skills', skill, { body: input }),

    updateSkill: (id: string, payload: SkillUpdate) => read('PUT /api/skills/:id', skill, { id, body: payload }),

    deleteSkill: (id: string) => send('DELETE /api/skills/:id', { id }),

    /** Imports the skill again from its source. */
    refreshSkill: (id: string) => read('POST /api/skills/:id/refresh', skill, { id }),

    listSkillVersions: (id: string) =>
      read('GET /api/skills/:id/versions', orFail(SkillVersionListSchema, 'Invalid skill version list response'), {
        id,
      }),

    getSkillVersion: (id: string, version: number) =>
      read(
        'GET /api/skills/:id/versions/:version',
        orFail(SkillVersionDetailSchema, 'Invalid skill version response'),
        {
          id,
          version,
        },
      ),

    restoreSkillVersion: (id: string, version: number) =>
      read('POST /api/skills/:id/versions/:version/restore', skill, { id, version }),

    /** Imports a skill from a URL. */
    importSkill: (source: { url: string }) => create('POST /api/skills/import-url', skill, { body: source }),

    importSkillArchive: async (
      file: Blob & { name?: string },
      onConflict?: string,
      options: { workspaceSlug?: string | null } = {},
    ): Promise<Skill> => {
      const form = new FormData()
      form.append('file', file, file.name || 'skill.zip')
      if (onConflict) form.append('on_conflict', onConflict)
      const request = { body: form, workspaceSlug: options.workspaceSlug }
      const response = await open('POST /api/skills/import', request).catch((error: unknown) => {
        throw remapSkillImportError(error)
      })
      return skillFromImportResult(await bodyOf(response))
    },

    addAgentSkills: (agentId: string, data: { skill_ids: string[] }) =>
      send('POST /api/agents/:agentId/skills', { agentId, body: data }),

    /** Replaces the agent's ordered list of skills. */
    setAgentSkills: (agentId: string, data: { skill_ids: string[] }) =>
      send('PUT /api/agents/:agentId/skills', { agentId, body: data }),

    removeAgentSkill: (agentId: string, skillId: string) =>
      send('DELETE /api/agents/:agentId/skills/:skillId', { agentId, skillId }),

    setAgentSkillEnabled: (agentId: string, skillId: string, enabled: boolean) =>
      send('PUT /api/agents/:agentId/skills/:skillId/enabled', { agentId, skillId, body: { enabled } }),

    /** Turns a skill that is installed on the runtime's machine on or off for one agent. */
    setAgentRuntimeSkillEnabled: (agentId: string, choice: RuntimeSkillChoice) =>
      send('PUT /api/agents/:agentId/runtime-skills', { agentId, body: choice }),

    initiateListLocalSkills: (runtimeId: string) =>
      read('POST /api/runtimes/:runtimeId/local-skills', localSkills, { runtimeId }),

    getListLocalSkillsResult: (runtimeId: string, requestId: string) =>
      read('GET /api/runtimes/:runtimeId/local-skills/:requestId', localSkills, { runtimeId, requestId }),

    initiateImportLocalSkill: (runtimeId: string, request: RuntimeLocalSkillImportRequest) =>
      create('POST /api/runtimes/:runtimeId/local-skill-imports', localSkillImport, { runtimeId, body: request }),

    getImportLocalSkillResult: (runtimeId: string, requestId: string) =>
      read('GET /api/runtimes/:runtimeId/local-skill-imports/:requestId', localSkillImport, { runtimeId, requestId }),
  }
}

/** For a refused archive, `reason` is more specific than the error's own message. */
function remapSkillImportError(error: unknown): unknown {
  if (!(error instanceof ApiError) || typeof error.body !== 'object' || error.body === null) return error
  const { reason, error: explained } = error.body as { reason?: unknown; error?: unknown }
  const message = [reason, explained].find((told): told is string => typeof told === 'string' && told !== '')
  if (!message || message === error.message) return error
  return new ApiError(message, error.status, error.statusText, error.body)
}

/**
 * An import can succeed and still create no skill, for example because one of the same name is kept. That counts as a
 * failure with a reason.
 */
function skillFromImportResult(data: unknown): Skill {
  const endpoint = 'POST /api/skills/import'
  const result = orElse(SkillImportResultSchema, {})(data, endpoint)
  if (result.skill && (result.status === 'created' || result.status === 'updated')) {
    const imported = orElse(SkillSchema, { id: '' })(result.skill, endpoint)
    if (imported.id) return imported
  }
  throw new Error(result.reason || 'Import failed')
}
