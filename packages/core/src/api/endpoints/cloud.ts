import { z } from 'zod'
import type { Http } from '../http.ts'
import { number, record, text } from './fields.ts'
import { callsOf, orElse } from './shapes.ts'

/** A hosted machine that runs agents. */
export type CloudRuntimeNode = z.infer<typeof CloudRuntimeNodeSchema>
export const CloudRuntimeNodeSchema = record({
  id: z.string(),
  name: text,
  instance_id: text,
  instance_type: text,
  region: text,
  status: text,
  created_at: text,
})
export const CloudRuntimeNodeListSchema = z.array(CloudRuntimeNodeSchema)

export interface CloudRuntimeNodeInput {
  instance_type: string
  name?: string
  disk_size_gb: number
}

/**
 * Builds the schema of a page around a row schema. Because each field has a default, {} parses to
 * no items, total 0, page 1 and page size 20, which is why the billing lists can use {} as their
 * fallback. The defaults replace absent fields only; a null is still invalid.
 */
const pageOf = <Row extends z.ZodType>(row: Row) =>
  record({
    items: z.array(row).default([]),
    total: z.number().default(0),
    page: z.number().default(1),
    page_size: z.number().default(20),
  })

/**
 * Amount and credits are required, so a top-up without them is invalid instead of showing as zero.
 * Absent bonus credits do count as 0, and an absent currency as 'usd'.
 */
const BillingTopupSchema = record({
  id: z.string(),
  owner_id: z.string(),
  amount_cents: z.number(),
  currency: z.string().default('usd'),
  credits: z.number(),
  bonus_credits: z.number().default(0),
  status: z.string(),
  tier_id: z.string().default(''),
  stripe_checkout_id: z.string().default(''),
  purchase_batch_id: z.string().optional(),
  created_at: z.string(),
  updated_at: z.string(),
})
export const BillingTopupsPageSchema = pageOf(BillingTopupSchema)
export const BillingTransactionsPageSchema = pageOf(record({ id: z.string(), credits: number, created_at: text }))
export const BillingBatchesPageSchema = pageOf(record({ id: z.string(), credits: number, created_at: text }))

/**
 * Unlike in a top-up, absent bonus credits stay undefined here, so code that adds them to
 * `credits` has to handle that.
 */
export const BillingPriceTierListSchema = z.array(
  record({
    id: z.string(),
    display_name: z.string().default(''),
    amount_cents: z.number(),
    credits: z.number(),
    bonus_credits: z.number().optional(),
    bonus_expires_in: z.string().optional(),
  }),
)

export const CreateBillingCheckoutSessionResponseSchema = record({
  order_id: z.string(),
  session_id: z.string(),
  url: z.string(),
})

export const BillingCheckoutSessionStatusSchema = record({
  order_id: z.string(),
  status: z.string(),
  amount_cents: z.number(),
  credits: z.number(),
  bonus_credits: z.number().default(0),
  currency: z.string().default('usd'),
  tier_id: z.string().default(''),
})

export const CreateBillingPortalSessionResponseSchema = record({ url: z.string() })

interface BillingPage {
  page?: number
  page_size?: number
}

export function cloudEndpoints(http: Http) {
  const { create, read, send } = callsOf(http)
  // Picks out the two paging fields, so other properties on the passed object do not reach the
  // query.
  const query = ({ page, page_size }: BillingPage) => ({ page, page_size })
  return {
    // Nodes are paged by limit and offset, not by page number as the billing lists are. The answer
    // is a bare array without a total.
    listCloudRuntimeNodes: ({ limit, offset }: { limit?: number; offset?: number } = {}) =>
      read('GET /api/cloud-runtime/nodes', orElse(CloudRuntimeNodeListSchema, []), { query: { limit, offset } }),

    // A malformed answer resolves to the fallback node, so a resolved promise alone does not prove
    // that the answer described a machine.
    createCloudRuntimeNode: (data: CloudRuntimeNodeInput) =>
      create('POST /api/cloud-runtime/nodes', orElse(CloudRuntimeNodeSchema, { id: '' }), { body: data }),

    deleteCloudRuntimeNode: (instanceId: string) => send('DELETE /api/cloud-runtime/nodes/:instanceId', { instanceId }),

    listCloudBillingTransactions: (params: BillingPage = {}) =>
      read('GET /api/cloud-billing/transactions', orElse(BillingTransactionsPageSchema, {}), { query: query(params) }),

    listCloudBillingBatches: (params: BillingPage = {}) =>
      read('GET /api/cloud-billing/batches', orElse(BillingBatchesPageSchema, {}), { query: query(params) }),

    listCloudBillingTopups: (params: BillingPage = {}) =>
      read('GET /api/cloud-billing/topups', orElse(BillingTopupsPageSchema, {}), { query: query(params) }),

    /** The response's `url` opens the payment page. */
    createCloudBillingCheckoutSession: (data: unknown) =>
      create(
        'POST /api/cloud-billing/checkout-sessions',
        orElse(CreateBillingCheckoutSessionResponseSchema, { order_id: '', session_id: '', url: '' }),
        { body: data },
      ),
  }
}
