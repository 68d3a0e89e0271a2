import { useT } from '@quorvel/core/lib/use-t.ts'

/** A value for people who can't change it. */
export function ReadOnlyText({ text }: { text: string }) {
  const { t } = useT('settings')
  return text === '' ? (
    <p className="text-muted-foreground">{t(($) => $.workspace.not_set)}</p>
  ) : (
    <p className="wrap-anywhere whitespace-pre-wrap select-text">{text}</p>
  )
}
