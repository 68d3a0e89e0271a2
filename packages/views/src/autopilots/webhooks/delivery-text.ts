import type { AutopilotDelivery, WebhookFilterCondition } from '@quorvel/core/api/endpoints/autopilots.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { conditionValueToText } from './condition-text.ts'

const knownReasons = [
  'payload_filtered',
  'event_filtered',
  'trigger_disabled',
  'autopilot_paused',
  'autopilot_archived',
]

/** Returns why a delivery started nothing. Older servers send the reason in `error`. */
export function useDeliveryIgnoreReason({ status, reason_code, error }: AutopilotDelivery): string | undefined {
  const { t } = useT('autopilots')
  const code = reason_code ?? error
  if (status !== 'ignored' || !code) return undefined
  return knownReasons.includes(code) ? t(($) => $.deliveries.ignore[code]) : code
}

/** Formats the expected value of a condition. */
export const formatConditionValue = ({ op, value, values = [] }: WebhookFilterCondition): string =>
  op === 'in' ? values.map((item) => conditionValueToText(item, true)).join(', ') : conditionValueToText(value)

/** Returns the key, below `deliveries.replay`, of the text that explains why a delivery can't be replayed. */
export function replayObstacle({ signature_status, status }: AutopilotDelivery): string | undefined {
  if (signature_status === 'invalid') return 'disabled_invalid_signature'
  if (status === 'rejected') return 'disabled_rejected'
  return status === 'queued' ? 'disabled_queued' : undefined
}
export const canReplay = (delivery: AutopilotDelivery): boolean => replayObstacle(delivery) === undefined
