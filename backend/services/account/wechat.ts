import { defineService } from '#backend/server/service'

export default defineService({
  /** A signature for pages in the chat app's browser, which open the app through its own tag. */
  'GET /ai-voice/out/wechat/sign/v2': () => ({
    tencentAppId: 'wx0000000000000000',
    nonceStr: 'local',
    timestamp: Math.floor(Date.now() / 1000),
    signature: 'local',
  }),
})
