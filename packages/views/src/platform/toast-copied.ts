import { toast } from 'sonner'

/** Tells the person how a copy went. Takes what the functions of `clipboard.ts` return. */
export async function toastCopied(copying: Promise<boolean>, copied: string, failed: string): Promise<void> {
  if (await copying) toast.success(copied)
  else toast.error(failed)
}
