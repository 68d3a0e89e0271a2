/*
 * Connects and disconnects code hosts and messaging channels on their settings pages. In the
 * second group, `connect` opens the dialog for a platform and `finish` submits it, while the
 * fields in between differ for each. The order matters: the connections made for Atlas are partly
 * what the last steps remove, and one step leaves its dialog open for the next.
 */
import { beforeAll, describe } from 'vitest'
import {
  button,
  choose,
  confirm,
  dialog,
  gone,
  key,
  main,
  open,
  page,
  pick,
  press,
  says,
  shown,
  startAt,
  step,
  write,
} from '../support/steps.ts'

describe('code hosts', () => {
  startAt('settings?tab=code')
  // Each connection is told apart by the address in the name of its menu button, which also shows
  // whether the connection exists.
  const menuOf = (address: string) => button(`More actions for ${address}`, main())
  step('connects one', 'POST /api/workspaces/:workspaceId/vcs-connections', async () => {
    await press('Connect another')
    await write('Address', 'https://code.example')
    await write('Access token', 'practice')
    await press('Connect code host')
    await press('Done')
    await shown(menuOf('https://code.example'))
  })
  // Works on the host connected above. The new secret is shown in a dialog, and "Done" closes it
  // so that the next step can reach the menu.
  step('replaces its secret', 'POST /api/workspaces/:workspaceId/vcs-connections/:connectionId/rotate', async () => {
    await menuOf('https://code.example').click()
    await choose(/^New webhook secret/)
    await confirm('Make new secret')
    await press('Done')
  })
  step('disconnects it', 'DELETE /api/workspaces/:workspaceId/vcs-connections/:connectionId', async () => {
    await menuOf('https://code.example').click()
    await choose(/^Disconnect/)
    await confirm(/^Disconnect/)
    await gone(menuOf('https://code.example'))
  })
  step(
    'disconnects an account of GitHub',
    'DELETE /api/workspaces/:workspaceId/github/installations/:installationId',
    async () => {
      await press('Disconnect the account larkfield')
      await confirm('Disconnect account')
      await gone(button('Disconnect the account larkfield'))
    },
  )
})

describe('messaging channels', () => {
  // The practice server has no Telegram, so that the page for that can be seen. Here the page is told that it has.
  beforeAll(() =>
    page.route('**/telegram/installations', async (route) => {
      // Lets the request reach the server and changes just two fields of its answer, so the
      // installations in the list stay real. Passing `response` along keeps the original status
      // and headers. The route must be in place before the page makes the request, or the page
      // gets the unchanged answer.
      const response = await route.fetch()
      const telegram = { ...((await response.json()) as object), configured: true, install_supported: true }
      await route.fulfill({ response, json: telegram })
    }),
  )
  startAt('settings?tab=channels')
  // Chooses Atlas for every platform and leaves the dialog open on the details of that platform.
  // The caller has to fill in the fields and call `finish`, or close the dialog in another way.
  const connect = async (platform: string) => {
    await press('Connect', main())
    await dialog().getByRole('combobox').click()
    await pick('Atlas')
    await press(platform, dialog())
  }
  const finish = async () => {
    await press('Connect', dialog())
    // Waits for the dialog to close, which shows that the details were accepted and leaves the
    // page free for the next step.
    await gone(dialog())
  }
  step('connects an agent to Slack', 'POST /api/workspaces/:workspaceId/slack/install/byo', async () => {
    await connect('Slack')
    await write('Bot token', 'practice')
    await write('App token', 'practice')
    await finish()
  })
  step('connects it to DingTalk', 'POST /api/workspaces/:workspaceId/dingtalk/install/byo', async () => {
    await connect('DingTalk')
    await write('AppKey', 'practice')
    await write('AppSecret', 'practice')
    await finish()
  })
  step('connects it to Telegram', 'POST /api/workspaces/:workspaceId/telegram/install', async () => {
    await connect('Telegram')
    await write('Bot token', 'practice')
    await finish()
  })
  step('shows the code of WeCom', 'POST /api/workspaces/:workspaceId/wecom/install/begin', async () => {
    await connect('WeCom')
    await says('Scan the code with WeCom')
  })
  // Continues in the dialog that the previous step left open on the code, so it doesn't call
  // `connect`. The combobox switches from scanning to entering the details by hand.
  step('connects it to WeCom', 'POST /api/workspaces/:workspaceId/wecom/install/byo', async () => {
    await dialog().getByRole('combobox').click()
    await pick(/^Enter the details/)
    await write('Bot ID', 'practice')
    await write('Secret', 'practice')
    await finish()
  })
  step('shows the code of Feishu', 'POST /api/workspaces/:workspaceId/lark/install/begin', async () => {
    await connect('Feishu')
    await shown(button('Open in Feishu instead'))
    await key('Escape')
    await gone(dialog())
  })
  step('cancels a login of Weixin', 'DELETE /api/workspaces/:workspaceId/weixin/logins/:loginId', async () => {
    await connect('Weixin')
    // The code must be visible before Escape is pressed, because there is no login to cancel until
    // one has begun.
    await says('Scan the code with Weixin')
    await key('Escape')
    await gone(dialog())
  })

  step(
    'disconnects a deleted agent',
    'DELETE /api/workspaces/:workspaceId/slack/installations/:installationId',
    async () => {
      await press('Disconnect', main())
      await confirm('Disconnect')
      await gone(main().getByText('Agent no longer exists'))
    },
  )
  // Loads the channels page anew each time, since the step before ends on an agent's page. An
  // agent with several channels has several links, and the first will do.
  const openAgent = async (name: string) => {
    await open('settings?tab=channels')
    await main().getByRole('link', { name, exact: true }).first().click()
  }
  // Has to run before the loop below, which disconnects Otis from DingTalk and with that from its
  // groups.
  step(
    'forgets a group',
    'DELETE /api/workspaces/:workspaceId/dingtalk/installations/:installationId/groups/:conversationId',
    async () => {
      await openAgent('Otis')
      await main().getByText('Groups', { exact: true }).click()
      await press('Forget')
      await confirm('Forget group')
      await gone(main().getByText('Field team north'))
    },
  )
  // Declares one step for each entry: the agent, the name on the button and the part of the route.
  // The last two can differ, as with "Lark and Feishu" and `lark`. Telegram for Atlas relies on
  // the connection made above.
  for (const [agent, platform, route] of [
    ['Otis', 'DingTalk', 'dingtalk'],
    ['Atlas', 'WeCom', 'wecom'],
    ['Atlas', 'Telegram', 'telegram'],
    ['Pico', 'Lark and Feishu', 'lark'],
    ['Fern', 'Weixin', 'weixin'],
  ] as const)
    step(
      `disconnects an agent from ${platform}`,
      `DELETE /api/workspaces/:workspaceId/${route}/installations/:installationId`,
      async () => {
        await openAgent(agent)
        await press(`Manage ${platform}`)
        await choose('Disconnect')
        await confirm('Disconnect')
        // The button for managing a platform exists only while the agent is connected to it, so
        // its absence proves the end of the connection.
        await gone(button(`Manage ${platform}`))
      },
    )
})
