import { onAppLaunch, whenQuiet } from '../app'
import { simulate } from '../phone'
import { tapPush } from '../push'
import { showNotice } from './notice'
import { pushPlugin, tapInPlugins } from './pushPlugins'

const receivers: Record<string, string> = {
  chat: '聊天',
  moments: '朋友圈',
  notes: '笔记',
  system: '其他应用',
}

function tapNotice(jump: Record<string, unknown>) {
  tapPush(jump)
  tapInPlugins(jump)
}

/** A phone shows a push at its top, also over the app that it is for. */
export const showPush = (jump: Record<string, unknown>, title: string, text: string) =>
  showNotice(title, text, () => tapNotice(jump))

/** A computer without a microphone also records without a network. */
async function fetchVoice() {
  await whenQuiet()
  const devices = (await navigator.mediaDevices?.enumerateDevices()) ?? []
  if (!devices.some(({ kind }) => kind === 'audioinput'))
    await (await import('../recorder/sampleVoice')).fetchSampleTalk()
}

/** What the simulated phone has and the browser lacks. */
export function offerToBrowser(openPanel: (section: string) => void) {
  simulate('microphone', {
    isThere: () => true,
    open: async () => (await import('../recorder/sampleVoice')).openSampleVoice(),
  })
  onAppLaunch(() => void fetchVoice().catch(() => {}))
  simulate('permissions', {
    askOne: async () => true,
    openSettings: async (screen: string) => openPanel(screen === 'bluetooth' ? 'network' : 'permissions'),
  })
  simulate('share', {
    share: async (to: string, what: Record<string, unknown>) =>
      showNotice(`已分享到${receivers[to]}`, String(what.title ?? what.text ?? '图片')),
    canShareTo: async () => true,
    async openMiniProgram({ path }: { path: string }) {
      showNotice('打开小程序', path)
      // The local back end plays the mini program's part.
      await fetch(`/local-backend/mini-program?path=${encodeURIComponent(path)}`).catch(() => {})
    },
  })
  simulate('apps', {
    isInstalled: async () => true,
  })
  simulate('push', { pushPlugin })
  // `phone.say` is what it hears.
  simulate('speech', { startSpeech: async () => {} })
  simulate('scan', {
    scanCode: async () => (await import('../scan/openScanner')).openScanner(),
  })
}
