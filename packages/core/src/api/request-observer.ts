/** Watches every request of the page, and may stop one. */
export interface ApiRequestObserver {
  /** A text stops the request and is its error; no answer lets it pass. */
  refuse?(request: { method: string; path: string; readOnly: boolean }): string | undefined
  onStart(request: { requestId: string; method: string; path: string; body: string | null }): void
  /** `status` is null when no answer came, `error` is null on success. */
  onEnd(result: { requestId: string; status: number | null; error: string | null }): void
}

let observer: ApiRequestObserver | undefined

export const getApiRequestObserver = (): ApiRequestObserver | undefined => observer

export function setApiRequestObserver(next: ApiRequestObserver | undefined): void {
  observer = next
}
