import { FROM, TO } from '@quorvel/core/issue-workflows/workflow-step.ts'
import { Fragment, type ReactNode } from 'react'

/** Replaces the placeholders `FROM` and `TO` in a translated sentence by React nodes, such as a person's avatar and name. */
export const withChips = (text: string, chips: { from?: ReactNode; to?: ReactNode }): ReactNode =>
  text
    .split(new RegExp(`(${FROM}|${TO})`))
    .map((part, at) => <Fragment key={at}>{part === FROM ? chips.from : part === TO ? chips.to : part}</Fragment>)
