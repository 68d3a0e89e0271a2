import { expect, it } from 'vitest'
import { dingTalkBindingAddress } from './dingtalk-binding.ts'

const settings = { clientId: 'id', authorizeUrl: 'https://login.example/oauth', redirectUri: '', scope: '' }
const parts = (address: string) => Object.fromEntries(new URL(address).searchParams)

it('asks DingTalk to bind an account, and to return to this page', () => {
  const address = dingTalkBindingAddress(settings, 'https://team.example', '/fen/settings?tab=profile')
  expect(address.startsWith('https://login.example/oauth?client_id=id&redirect_uri=https%3A%2F%2Fteam.example')).toBe(
    true,
  )
  expect(parts(address)).toEqual({
    client_id: 'id',
    redirect_uri: 'https://team.example/auth/dingtalk/callback',
    response_type: 'code',
    scope: 'openid',
    state: 'mode:bind,next:/fen/settings?tab=profile',
    prompt: 'consent',
  })
})

it('leaves the place of the web application out of the return address', () => {
  const own = {
    ...settings,
    authorizeUrl: 'https://login.example/?a=b',
    redirectUri: 'https://x.example/app/auth/dingtalk/callback',
  }
  const address = dingTalkBindingAddress(own, 'https://team.example', '/app/fen/settings')
  expect(address).toContain('/?a=b&client_id=')
  expect(parts(address)).toMatchObject({ redirect_uri: own.redirectUri, state: 'mode:bind,next:/fen/settings' })
})
