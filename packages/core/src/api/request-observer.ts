/** Observes every request of the page, and can block it. */
export interface ApiRequestObserver {
  /** Return an error message to block the request, or undefined to allow it. */
  refuse?(request: { method: string; path: string; readOnly: boolean }): string | undefined
  onStart(request: { requestId: string; method: string; path: string; body: string | null }): void
  /** `status` is null if there was no response. `error` is null on success. */
  onEnd(result: { requestId: string; status: number | null; error: string | null }): void
}

let observer: ApiRequestObserver | undefined

export const getApiRequestObserver = (): ApiRequestObserver | undefined => observer

export function setApiRequestObserver(next: ApiRequestObserver | undefined): void {
  observer = next
}
