import { FROM, TO } from '@quorvel/core/issue-workflows/workflow-step.ts'
import { Fragment, type ReactNode } from 'react'

/** A sentence that was translated with the marks `FROM` and `TO` as values, with people in their places. */
export const withChips = (text: string, chips: { from?: ReactNode; to?: ReactNode }): ReactNode =>
  text
    .split(new RegExp(`(${FROM}|${TO})`))
    .map((part, at) => <Fragment key={at}>{part === FROM ? chips.from : part === TO ? chips.to : part}</Fragment>)
