import type { QueryKey } from '@tanstack/react-query'
import type { IssueLabels } from '../../labels/issue-label-write.ts'
import type { RealtimeMessage } from '../../realtime/ws-client.ts'
import type { Issue, IssueLabel } from '../../types/issue.ts'
import { bucketIssues } from '../cache/buckets.ts'
import { issueStatusCategory } from '../status-category.ts'
import { makeIssue } from './fake-api.ts'

type Filter = Partial<Pick<Issue, 'assignee_id' | 'project_id'>>
type Group = { kind: string }

const LABELS: IssueLabel[] = ['bug', 'idea', 'later', 'urgent', 'wish'].map((name, n) => ({
  id: `l${n}`,
  name,
  color: '#112233',
}))

/** A simple server model with a few issues. It returns the correct response for each kind of cache entry. */
export class ModelServer {
  private readonly issues = new Map<string, Issue>()
  private clock = 0
  private readonly send: (frame: RealtimeMessage) => void

  constructor(send: (frame: RealtimeMessage) => void = () => {}) {
    this.send = send
  }

  ids = (): string[] => [...this.issues.keys()]

  create(fields: Partial<Issue>): Issue {
    const issue = this.store(makeIssue({ labels: [], properties: {}, ...fields, revision: 0 }))
    this.send({ type: 'issue:created', payload: { issue } })
    return issue
  }

  /** Changes an issue. Returns undefined if it was deleted. */
  update(id: string, fields: Partial<Issue>): Issue | undefined {
    const before = this.issues.get(id)
    if (!before) return undefined
    const saved = this.store({ ...before, ...fields })
    const changed = Object.entries(fields).filter(([field, value]) => before[field as keyof Issue] !== value)
    const flag = (...names: (keyof Issue)[]) => names.some((name) => before[name] !== saved[name]) || undefined
    const { revision, updated_at, status, status_category } = saved
    this.send({
      type: 'issue:updated',
      payload: {
        issue: { id, revision, updated_at, ...Object.fromEntries(changed), status, status_category },
        status_changed: flag('status'),
        title_changed: flag('title'),
        assignee_changed: flag('assignee_id', 'assignee_type'),
        project_changed: flag('project_id'),
        parent_changed: flag('parent_issue_id'),
      },
    })
    return saved
  }

  /** Moves the issue before another one, and ignores the position that the page has estimated. */
  move(id: string, fields: Partial<Issue>, beforeId: string | null): Issue | undefined {
    const next = beforeId === null ? undefined : this.issues.get(beforeId)
    return this.update(id, { ...fields, position: (next?.position ?? 1000) - 0.5 })
  }

  attachLabel = (id: string, labelId: string): IssueLabels | undefined =>
    this.changeLabels(id, (held) =>
      held.some((label) => label.id === labelId) ? held : [...held, LABELS.find((label) => label.id === labelId)!],
    )

  detachLabel = (id: string, labelId: string): IssueLabels | undefined =>
    this.changeLabels(id, (held) => held.filter((label) => label.id !== labelId))

  setProperties(id: string, properties: Record<string, unknown>): void {
    this.changePart(id, { properties }, 'issue_properties:changed')
  }

  comment(id: string): void {
    const saved = this.issues.has(id) && this.store(this.issues.get(id)!)
    if (saved)
      this.send({ type: 'comment:created', payload: { comment: { issue_id: id }, issue_revision: saved.revision } })
  }

  /** Deletes an issue. Returns whether it existed. */
  delete(id: string): boolean {
    if (!this.issues.delete(id)) return false
    this.send({ type: 'issue:deleted', payload: { issue_id: id } })
    for (const child of this.issues.values())
      if (child.parent_issue_id === id) this.update(child.id, { parent_issue_id: null })
    return true
  }

  /** The response for a cache key. Undefined for a deleted issue. */
  read([kind, , family, ...segments]: QueryKey): unknown {
    if (kind === 'labels') {
      if (family === 'list') return { labels: structuredClone(LABELS), total: LABELS.length }
      const { labels, revision: issue_revision } = this.issues.get(segments[0] as string) ?? {}
      return labels && structuredClone({ labels, issue_revision })
    }
    const all = [...this.issues.values()].toSorted((a, b) => a.position - b.position || (a.id < b.id ? -1 : 1))
    const matching = (filter: unknown) =>
      all.filter((issue) =>
        Object.entries(filter as Filter).every(([field, value]) => issue[field as keyof Filter] === value),
      )
    const answers: Record<string, () => unknown> = {
      detail: () => this.issues.get(segments[0] as string),
      list: () => bucketIssues(all),
      my: () => bucketIssues(matching(segments[1])),
      flat: () => {
        const issues = matching(segments[1])
        const { sort_by } = segments[2] as { sort_by?: 'title' }
        const sorted = sort_by
          ? issues.toSorted((a, b) => a[sort_by].localeCompare(b[sort_by]) || (a.id < b.id ? -1 : 1))
          : issues
        return { pages: [{ issues: sorted, total: issues.length }], pageParams: [0] }
      },
      'table-query': () => {
        const issues = (segments[2] as Group).kind === 'status' ? all.filter((i) => i.status === segments[3]) : all
        const rows = issues.map((issue) => ({ issue, direct_child_count: 0 }))
        return { rows, total: rows.length, next_cursor: null, query_fingerprint: '', group_key: null, parent_id: null }
      },
      sidebar: () => {
        const issues = matching({ project_id: String(segments[0]).replace('project:', '') })
        return { issues, total: issues.length }
      },
      children: () => all.filter((issue) => issue.parent_issue_id === segments[0]),
      'project-gantt': () => all.filter((issue) => issue.project_id === segments[0] && issue.due_date),
      'child-progress': () => {
        const parents = [...new Set(all.flatMap(({ parent_issue_id }) => parent_issue_id ?? []))].toSorted()
        return parents.map((parentId) => {
          const children = all.filter((issue) => issue.parent_issue_id === parentId)
          const done = children.filter((child) => issueStatusCategory(child) === 'done').length
          return [parentId, { done, total: children.length }]
        })
      },
    }
    return structuredClone(answers[family as string]!())
  }

  private changeLabels(id: string, change: (held: IssueLabel[]) => IssueLabel[]): IssueLabels | undefined {
    const labels = change(this.issues.get(id)?.labels ?? [])
    const issue_revision = this.changePart(id, { labels }, 'issue_labels:changed')
    return issue_revision === undefined ? undefined : structuredClone({ labels, issue_revision })
  }

  /** Returns the issue's new revision, or undefined if it was deleted. */
  private changePart(id: string, part: Partial<Issue>, type: string): number | undefined {
    const before = this.issues.get(id)
    if (!before) return undefined
    const { revision } = this.store({ ...before, ...part })
    this.send({ type, payload: { issue_id: id, issue_revision: revision, ...part } })
    return revision
  }

  private store(issue: Issue): Issue {
    this.clock += 1
    const saved: Issue = {
      ...issue,
      status_category: issueStatusCategory({ status: issue.status }) ?? 'started',
      revision: (issue.revision ?? 0) + 1,
      updated_at: new Date(Date.UTC(2026, 0, 1) + this.clock).toISOString(),
    }
    this.issues.set(issue.id, saved)
    return structuredClone(saved)
  }
}
