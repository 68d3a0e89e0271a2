import { ApiError } from '@quorvel/core/api/api-error.ts'
import { api } from '@quorvel/core/api/client.ts'
import type { Skill } from '@quorvel/core/api/endpoints/skills.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { refresh } from '@quorvel/core/cache/entries.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { getCurrentSlug, getCurrentWsId, subscribeToCurrentSlug } from '@quorvel/core/platform/workspace-identity.ts'
import type { SkillArchiveError } from '@quorvel/core/skills/archive/archive-members.ts'
import type { DiscoveredRoot } from '@quorvel/core/skills/archive/skill-archive.ts'
import { seedAfterCreate } from '@quorvel/core/skills/skill-cache.ts'
import { workspaceKeys } from '@quorvel/core/workspace/keys.ts'
import { useOnClosed } from '@quorvel/ui/hooks/use-on-closed.ts'
import { useIsBusy } from '@quorvel/ui/hooks/use-blocks-closing.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useRef, useState } from 'react'
import { toast } from 'sonner'

/** The workspace in which the user has selected the files. They are never uploaded to another one. */
export interface ImportWorkspace {
  id: string
  slug: string | null
}

export type LocalResult =
  | { status: 'success' }
  | { status: 'failed'; text: string }
  /** The skill may have been created, because the request timed out, was interrupted or returned a server error. */
  | { status: 'uncertain'; text: string; name: string | undefined }

const isUncertain = (error: unknown): boolean =>
  !(error instanceof ApiError) || error.status === 408 || error.status >= 500

export function useArchiveErrorText(): (error: SkillArchiveError) => string {
  const { t } = useT('skills')
  return (error) => t(($) => $.create.local[error])
}

interface LocalImportOptions {
  items: readonly DiscoveredRoot[]
  workspace: ImportWorkspace
  onCreated: (skill: Skill) => void
}

/** Uploads the selected skills one after another. `checkResults` finds out whether the server has those whose upload got no clear response. */
export function useLocalImport({ items, workspace, onCreated }: LocalImportOptions) {
  const { t } = useT('skills')
  const failureText = useFailureText()
  const archiveErrorText = useArchiveErrorText()
  const client = useQueryClient()
  const [results, setResults] = useState<ReadonlyMap<string, LocalResult>>(() => new Map())
  const [untickedIds, setUntickedIds] = useState<ReadonlySet<string>>(() => new Set())
  const [isBusy, setBusy] = useState(false)
  useIsBusy(isBusy)
  const [hasCheckFailed, setCheckFailed] = useState(false)
  const [isCancelled, setCancelled] = useState(false)
  const run = useRef({ isShown: true, isRunning: false, isStopped: false, isCancelled: false })

  useEffect(() => {
    const state = run.current
    const follow = () => {
      if (getCurrentWsId() === workspace.id && getCurrentSlug() === workspace.slug) return
      // Stays cancelled even if the user returns to the workspace.
      Object.assign(state, { isCancelled: true, isStopped: true })
      setCancelled(true)
    }
    follow()
    const unsubscribe = subscribeToCurrentSlug(follow)
    return unsubscribe
  }, [workspace])
  useOnClosed(() => (run.current.isShown = false))

  const mayContinue = () =>
    run.current.isShown &&
    !run.current.isCancelled &&
    getCurrentWsId() === workspace.id &&
    getCurrentSlug() === workspace.slug

  const eligible = isCancelled
    ? []
    : items.filter(({ id, error }) => !error && (results.get(id)?.status ?? 'failed') === 'failed')
  const selected = eligible.filter(({ id }) => !untickedIds.has(id))
  const setResult = (id: string, result: LocalResult) => setResults((held) => new Map(held).set(id, result))

  /** Runs `work` unless another task is still running. */
  const whileBusy = async (work: (slug: string) => Promise<void>) => {
    const { slug } = workspace
    if (run.current.isRunning || !mayContinue() || !slug) return
    Object.assign(run.current, { isRunning: true, isStopped: false })
    setBusy(true)
    setCheckFailed(false)
    try {
      await work(slug)
    } finally {
      run.current.isRunning = false
      setBusy(false)
    }
  }

  const importItem = async (item: DiscoveredRoot, slug: string) => {
    let hasBegun = false
    let name: string | undefined
    try {
      const archive = await item.prepare()
      if (!mayContinue()) return
      if (!archive.ok) {
        setResult(item.id, { status: 'failed', text: archiveErrorText(archive.error) })
        return
      }
      name = archive.reconciliationName
      hasBegun = true
      const skill = await api.importSkillArchive(archive.file, 'fail', { workspaceSlug: slug })
      if (skill.workspace_id !== workspace.id) throw new Error('The skill was imported into another workspace')
      seedAfterCreate(client, workspace.id, skill)
      setResult(item.id, { status: 'success' })
      if (items.length > 1 || !mayContinue()) return
      toast.success(t(($) => $.create.local.toast_imported))
      onCreated(skill)
    } catch (error) {
      if (hasBegun && isUncertain(error)) {
        const text = name ? t(($) => $.create.local.uncertain) : t(($) => $.create.local.uncertain_manual)
        setResult(item.id, { status: 'uncertain', text, name })
        refresh(client, workspaceKeys.skills(workspace.id), { exact: true })
      } else {
        const text = failureText(
          error,
          t(($) => $.create.local.fallback_error),
        )
        setResult(item.id, { status: 'failed', text })
      }
    }
  }

  const importSelected = () =>
    whileBusy(async (slug) => {
      for (const item of selected) {
        if (run.current.isStopped || !mayContinue()) return
        await importItem(item, slug)
      }
    })

  const checkResults = () =>
    whileBusy(async (slug) => {
      try {
        const skills = await api.listSkills({ requireValidResponse: true, workspaceSlug: slug })
        if (!mayContinue()) return
        if (skills.some(({ workspace_id }) => workspace_id !== workspace.id)) throw new Error('Another workspace')
        refresh(client, workspaceKeys.skills(workspace.id), { exact: true })
        const names = new Set(skills.map(({ name }) => name))
        for (const [id, result] of results)
          if (result.status === 'uncertain' && result.name !== undefined && !names.has(result.name))
            setResult(id, { status: 'failed', text: t(($) => $.create.local.retry_ready) })
      } catch {
        if (mayContinue()) setCheckFailed(true)
      }
    })

  return {
    results,
    eligible,
    selected,
    isBusy,
    isCancelled,
    hasCheckFailed,
    importSelected,
    checkResults,
    /** Stops after the current upload, which is not aborted. */
    stop: () => {
      run.current.isStopped = true
    },
    isTicked: (id: string) => !untickedIds.has(id),
    tick: (ids: readonly string[], isOn: boolean) =>
      setUntickedIds((held) => {
        const next = new Set(held)
        for (const id of ids)
          if (isOn) next.delete(id)
          else next.add(id)
        return next
      }),
  }
}
