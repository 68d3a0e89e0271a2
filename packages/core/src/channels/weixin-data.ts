/*
 * Defines the cache keys for a workspace's Weixin data and the query that loads its installations,
 * which stays disabled while the workspace id is empty.
 */
import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'

export const weixinKeys = {
  // This is a prefix of the keys below, so invalidating it also reaches the workspace's
  // installations and logins.
  all: (ws: string) => ['weixin', ws] as const,
  installations: (ws: string) => ['weixin', ws, 'installations'] as const,
  login: (ws: string, loginId: string) => ['weixin', ws, 'login', loginId] as const,
}

export const weixinInstallationsOptions = (ws: string) =>
  queryOptions({
    queryKey: weixinKeys.installations(ws),
    queryFn: () => api.listWeixinInstallations(ws),
    enabled: ws !== '',
  })
