/** An expected error that is sent to the client. Users see the message, so it should say what they can do. */
export class Refusal extends Error {
  readonly status: number
  readonly body: Record<string, unknown>

  constructor(status: number, message: string, more: Record<string, unknown> = {}) {
    super(message)
    this.status = status
    this.body = { error: message, ...more }
  }
}

export function refuse(status: number, message: string, more?: Record<string, unknown>): never {
  throw new Refusal(status, message, more)
}

export const gone = (noun: string): never => refuse(404, `This ${noun} does not exist, or you cannot see it.`)

export const forbidden = (what = 'do this'): never => refuse(403, `You are not allowed to ${what}.`)
