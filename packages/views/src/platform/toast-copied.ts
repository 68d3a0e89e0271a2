import { toast } from 'sonner'

/**
 * Shows a toast with the result of a copy. `copying` is the return value of a function in `clipboard.ts`, `copied` and
 * `failed` are the texts for success and failure. Without `failed`, a failed copy shows nothing.
 */
export async function toastCopied(copying: Promise<boolean>, copied: string, failed?: string): Promise<void> {
  if (await copying) toast.success(copied)
  else if (failed !== undefined) toast.error(failed)
}
