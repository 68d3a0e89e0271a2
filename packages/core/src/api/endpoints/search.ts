import { z } from 'zod'
import type { Issue } from '../../types/issue.ts'
import type { Project } from '../../types/project.ts'
import type { Http } from '../http.ts'
import { DocSummarySchema } from './docs.ts'
import { number, record, text, texts } from './fields.ts'
import { IssueSchema } from './issue-schema.ts'
import { callsOf, orElse, orFail } from './shapes.ts'

/** An issue, and where the search terms were found. */
export type IssueSearchResult = Issue & {
  match_source?: string
  matched_snippet?: string
  matched_description_snippet?: string
  matched_comment_snippet?: string
}
export type ProjectSearchResult = Project & { match_source?: string; matched_snippet?: string }

export const SearchIssuesResponseSchema = record({ issues: z.array(IssueSchema as z.ZodType<IssueSearchResult>) })
export const EMPTY_SEARCH_ISSUES_RESPONSE = { issues: [] }

const ProjectResultSchema = record({ id: z.string(), title: text }) as unknown as z.ZodType<ProjectSearchResult>
export const SearchProjectsResponseSchema = record({ projects: z.array(ProjectResultSchema) })
export const EMPTY_SEARCH_PROJECTS_RESPONSE = { projects: [] }

const DocSearchResponseSchema = record({ docs: z.array(DocSummarySchema.transform((doc) => doc as DocSearchResult)) })
export type DocSearchResult = z.infer<typeof DocSummarySchema> & { matchedSnippet?: string }

export interface SearchParams {
  q: string
  limit?: number
  offset?: number
  signal?: AbortSignal
}

/** Records of the local search index. The server may add any fields. */
type IndexRecord = { id: string; [field: string]: unknown }
const records = z.array(z.custom<IndexRecord>((value) => typeof (value as IndexRecord | null)?.id === 'string'))
const indexFields = { issues: records, comments: records, projects: records }

export type SearchIndexManifest = z.infer<typeof SearchIndexManifestSchema>
const SearchIndexManifestSchema = record({ text_bytes: z.number(), cursor: z.string() })

export type SearchIndexSnapshotPage = z.infer<typeof SearchIndexSnapshotPageSchema>
export const SearchIndexSnapshotPageSchema = record({ ...indexFields, done: z.boolean(), next_after_number: number })

export type SearchIndexChanges = z.infer<typeof SearchIndexChangesSchema>
export const SearchIndexChangesSchema = record({
  ...indexFields,
  deleted: record({ issues: texts, comments: texts, projects: texts }),
  cursor: z.string(),
  has_more: z.boolean(),
})

/**
 * Fails on an invalid response, because otherwise the local index would never get these records. The index retries by
 * itself.
 */
const parseSearchIndexResponse = <Schema extends z.ZodType>(schema: Schema) =>
  orFail(schema, 'Invalid search index response')

export function searchEndpoints(http: Http) {
  const { read } = callsOf(http)
  return {
    searchIssues: ({ signal, include_closed, ...query }: SearchParams & { include_closed?: boolean }) =>
      read('GET /api/issues/search', orElse(SearchIssuesResponseSchema, EMPTY_SEARCH_ISSUES_RESPONSE), {
        query: { ...query, include_closed: include_closed ? 'true' : undefined },
        signal,
      }),

    searchProjects: ({
      signal,
      include_closed,
      include_archived,
      ...query
    }: SearchParams & { include_closed?: boolean; include_archived?: boolean }) =>
      read('GET /api/projects/search', orElse(SearchProjectsResponseSchema, EMPTY_SEARCH_PROJECTS_RESPONSE), {
        query: {
          ...query,
          include_closed: include_closed ? 'true' : undefined,
          include_archived: include_archived ? 'true' : undefined,
        },
        signal,
      }),

    searchDocs: ({ signal, ...query }: SearchParams) =>
      read('GET /api/docs/search', orElse(DocSearchResponseSchema, { docs: [] }), { query, signal }),

    // Each call names its workspace, because a local index keeps running after a switch to another one.
    getSearchIndexManifest: ({ workspaceSlug }: { workspaceSlug: string }) =>
      read('GET /api/search-index/manifest', parseSearchIndexResponse(SearchIndexManifestSchema), { workspaceSlug }),

    getSearchIndexSnapshot: (params: {
      workspaceSlug: string
      afterNumber: number
      limit?: number
      signal?: AbortSignal
    }) =>
      read('GET /api/search-index/snapshot', parseSearchIndexResponse(SearchIndexSnapshotPageSchema), {
        query: { after_number: params.afterNumber, limit: params.limit },
        workspaceSlug: params.workspaceSlug,
        signal: params.signal,
      }),

    getSearchIndexChanges: (params: { workspaceSlug: string; cursor: string; limit?: number; signal?: AbortSignal }) =>
      read('POST /api/search-index/changes', parseSearchIndexResponse(SearchIndexChangesSchema), {
        body: { cursor: params.cursor, limit: params.limit },
        workspaceSlug: params.workspaceSlug,
        signal: params.signal,
        readOnly: true,
      }),
  }
}
