import type { Skill } from '@quorvel/core/api/endpoints/skills.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { seedAfterCreate } from '@quorvel/core/skills/skill-cache.ts'
import { isNameConflictError } from '@quorvel/core/skills/skill-list.ts'
import { Alert, AlertDescription } from '@quorvel/ui/components/alert.tsx'
import { useQueryClient } from '@tanstack/react-query'
import { useRef, useState } from 'react'
import { toast } from 'sonner'

interface CreateSkillOptions {
  request: () => Promise<Skill>
  successText: string
  onCreated: (skill: Skill) => void
}

/** Creates a skill by a single request. The request continues and reports its success even if the dialog is closed meanwhile. */
export function useCreateSkill({ request, successText, onCreated }: CreateSkillOptions) {
  const client = useQueryClient()
  const ws = useWorkspaceId()
  const [isCreating, setCreating] = useState(false)
  const [error, setError] = useState<unknown>()
  // A ref, because Enter can be pressed twice before the next render.
  const isRunning = useRef(false)
  const create = async () => {
    if (isRunning.current) return
    isRunning.current = true
    setCreating(true)
    setError(undefined)
    try {
      const skill = await request()
      seedAfterCreate(client, ws, skill)
      toast.success(successText)
      onCreated(skill)
    } catch (failure) {
      isRunning.current = false
      setError(failure)
      setCreating(false)
    }
  }
  return { create, isCreating, error, clearError: () => setError(undefined) }
}

interface SkillFormErrorProps {
  error: unknown
  fallback: string
  conflictHint: string
}

export function SkillFormError({ error, fallback, conflictHint }: SkillFormErrorProps) {
  const failureText = useFailureText()
  if (error === undefined) return null
  const message = failureText(error, fallback)
  return (
    <Alert variant="destructive">
      <AlertDescription>
        {message}
        {isNameConflictError(message) && ` ${conflictHint}`}
      </AlertDescription>
    </Alert>
  )
}
