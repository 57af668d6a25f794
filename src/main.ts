import { promiseTimeout } from '@vueuse/core'
import { createPinia } from 'pinia'
import { createApp, h } from 'vue'
import './styles/base.css'
import AutoTracker from './components/base/AutoTracker.vue'
import { useStatistics } from './composables/useStatistics'
import { AppConfig, appNameTag } from './config/baseUrl'
import { launchApp, reportFailure, whenQuiet } from './platform/app'
import { confirmStart, holdFiles, keepAppFiles } from './platform/appFiles'
import { loadDialogs } from './platform/dialogs'
import { judgeNetworkBy } from './platform/http'
import { takeApp } from './platform/oneWindow'
import {
  addPages,
  everyPage,
  fetchFirstPage,
  guardMoves,
  loadRoutes,
  PageHost,
  pageStack,
} from './platform/pages'
import { inShell } from './platform/phone'
import { withLayoutOnly } from './platform/resizeObserver'
import StartNotice from './platform/StartNotice.vue'
import { factsRestored, storage } from './platform/storage'
import { feature } from './qv-base/features'
import {
  confirmParts,
  loadParts,
  reloadIfIncomplete,
  takeOverPush,
  watchStart,
} from './qv-base/incompleteStart'
import { installApp, openFirstPage } from './qv-base/launch'
import { storedFirstTab } from './qv-base/resume'
import { sendFaults } from './qv-base/utils/logs'
import { getToken } from './qv-base/utils/store'
import { loadIcons } from './utils/iconOf'
import { subAppStorageKeys } from './vorenza/qv-base/utils/storage'
import * as startPage from './pages/index/index.page.vue'
import * as loginPage from './qv-base/pages/login/smsLogin.page.vue'

// These two open without the route table.
addPages({
  '/src/pages/index/index.page.vue': async () => startPage,
  '/src/qv-base/pages/login/smsLogin.page.vue': async () => loginPage,
})

/** The sales module by itself has only a session of its own. */
const hasSession = () => Boolean(getToken() || storage.get(subAppStorageKeys.cookies))

/** The first page leads on to the login when there is no session; going there at once saves a page. */
const firstPage = () => (getToken() ? '/pages/index/index' : '/qv-base/pages/login/smsLogin')

/** `loadIcons` itself never fails. */
const loadAllIcons = () => loadIcons().then(() => import('./utils/icons'))

const elsewhere = {
  title: '应用已在另一个窗口打开',
  text: '同一时间只在一个窗口中使用，以免重复上传录音。',
  action: '在这里继续使用',
}
const recording = { ...elsewhere, text: '另一个窗口正在录音，录音结束后可在这里继续使用。' }
const failure = {
  title: '应用无法启动',
  text: '请检查网络，并允许浏览器保存网站数据。',
  action: '重新载入',
}
const showNotice = (notice: typeof failure) => void createApp(StartNotice, notice).mount('#app')

/**
 * The download of the app's files would slow the first tab, to which the login leads. Visitors who only open a shared
 * link don't need them.
 */
async function firstTabRests() {
  await whenQuiet()
  while (!hasSession() || /\/login\/|^pages\/index\//i.test(pageStack().at(-1)?.route ?? '')) {
    await new Promise<void>(done => guardMoves('first tab', { after: () => done() }))
    await whenQuiet()
  }
}

async function start() {
  window.ResizeObserver = withLayoutOnly(window.ResizeObserver)
  watchStart()
  judgeNetworkBy(AppConfig.vorane)
  let first = firstPage()
  // Pages read the phone's facts as soon as their code loads. A browser whose file storage hangs starts without them.
  const restored = Promise.race([factsRestored, promiseTimeout(5000)])
  void Promise.all([storedFirstTab(), restored]).then(([tab]) => fetchFirstPage(tab ?? first))
  const isSimulated = import.meta.env.VITE_ENV !== 'prod' && import.meta.env.VITE_PHONE !== 'real' && !inShell
  const [reason] = await Promise.all([
    takeApp(hasSession()),
    restored,
    loadParts([
      ...(isSimulated ? [() => import('./platform/simulator')] : []),
      ...Object.values(import.meta.glob('./**/*.start.ts')),
      ...(getToken() ? [loadIcons] : []),
    ]),
  ])
  if (reason) {
    void confirmStart()
    return showNotice(reason === 'recording' ? recording : elsewhere)
  }
  if (await reloadIfIncomplete()) return
  const release = holdFiles()

  takeOverPush()
  sendFaults()
  if (appNameTag === 'vorane') first = await feature('standaloneModule')!.install()
  else installApp()
  everyPage(useStatistics)

  const app = createApp(() => [h(PageHost), h(AutoTracker)])
  app.config.errorHandler = reportFailure
  app.use(createPinia()).mount('#app')

  launchApp(first)
  await openFirstPage(first)
  if (pageStack().length) void confirmStart()
  await whenQuiet()
  await loadParts([loadAllIcons, loadDialogs, loadRoutes])
  if (await reloadIfIncomplete()) return
  confirmParts()
  await firstTabRests()
  release()
  keepAppFiles()
}

start().catch(thrown => {
  reportFailure(thrown)
  if (!pageStack().length) showNotice(failure)
})
