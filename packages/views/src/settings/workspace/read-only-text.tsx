import { useT } from '@quorvel/core/lib/use-t.ts'

/** Shows a text setting to users who can't change it. */
export function ReadOnlyText({ text }: { text: string }) {
  const { t } = useT('settings')
  return text === '' ? (
    <p className="text-muted-foreground">{t(($) => $.workspace.not_set)}</p>
  ) : (
    <p className="wrap-anywhere whitespace-pre-wrap select-text">{text}</p>
  )
}
