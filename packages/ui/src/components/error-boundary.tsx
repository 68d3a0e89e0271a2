import { useT } from '@quorvel/core/lib/use-t.ts'
import { Component, type ErrorInfo, type ReactNode } from 'react'
import { Button } from './button.tsx'

export interface ErrorBoundaryProps {
  children?: ReactNode
  /** Rendered instead of the children after an error. `reset` renders them again. */
  fallback?: (error: unknown, reset: () => void) => ReactNode
  onError?: (error: unknown, info: ErrorInfo) => void
  /** Identifies the content, such as an issue's id. A change resets the error. */
  resetKeys?: readonly unknown[]
}

interface State {
  /** The caught error, wrapped in an object because any value can be thrown, including undefined. */
  caught: { error: unknown } | null
}

/** Catches render errors of its children. */
export class ErrorBoundary extends Component<ErrorBoundaryProps, State> {
  override state: State = { caught: null }

  static getDerivedStateFromError(error: unknown): State {
    return { caught: { error } }
  }

  override componentDidCatch(error: unknown, info: ErrorInfo) {
    this.props.onError?.(error, info)
    console.error('ErrorBoundary caught:', error, info.componentStack)
  }

  override componentDidUpdate({ resetKeys: before }: ErrorBoundaryProps, { caught }: State) {
    const { resetKeys: now } = this.props
    // If the keys changed in the same update in which the error occurred, it belongs to the new content and isn't
    // reset.
    if (!this.state.caught || !caught || !before || !now) return
    if (before.length !== now.length || before.some((key, index) => !Object.is(key, now[index]))) this.reset()
  }

  reset = () => this.setState({ caught: null })

  override render() {
    const { caught } = this.state
    if (!caught) return this.props.children
    const { fallback } = this.props
    return fallback ? fallback(caught.error, this.reset) : <DefaultFallback error={caught.error} reset={this.reset} />
  }
}

function DefaultFallback({ error, reset }: { error: unknown; reset: () => void }) {
  const { t } = useT('ui')
  const message = error instanceof Error ? error.message : typeof error === 'string' ? error : ''
  return (
    <div role="alert" className="flex flex-col items-center gap-1 px-4 py-7 text-center">
      <p className="text-title-sm">{t(($) => $.error_boundary.title)}</p>
      <p className="max-w-md text-body wrap-anywhere text-muted-foreground">
        {message || t(($) => $.error_boundary.description)}
      </p>
      <Button variant="outline" size="sm" className="mt-3" onClick={reset}>
        {t(($) => $.error_boundary.try_again)}
      </Button>
    </div>
  )
}
