import { createPinia } from 'pinia'
import { createApp, h } from 'vue'
import './styles/base.css'
import AutoTracker from './components/base/AutoTracker.vue'
import { useStatistics } from './composables/useStatistics'
import { launchApp, reportFailure, whenQuiet } from './platform/app'
import { loadDialogs } from './platform/dialogs'
import { takeApp } from './platform/oneWindow'
import { everyPage, fetchFirstPage, PageHost, startPages } from './platform/pages'
import { inShell } from './platform/phone'
import StartNotice from './platform/StartNotice.vue'
import { installApp } from './qv-base/launch'
import { getToken } from './qv-base/utils/store'
import { loadIcons } from './utils/iconOf'
// Every start opens one of these two first.
import './pages/index/index.page.vue'
import './qv-base/pages/login/smsLogin.page.vue'

/** The first page leads on to the login when there is no session; going there at once saves a page. */
const firstPage = () => (getToken() ? '/pages/index/index' : '/qv-base/pages/login/smsLogin')

const load = (modules: (() => Promise<unknown>)[]) =>
  Promise.all(modules.map(module => module().catch(reportFailure)))

const elsewhere = {
  title: '应用已在另一个窗口打开',
  text: '同一时间只在一个窗口中使用，以免重复上传录音。',
  action: '在这里继续使用',
}
const failure = {
  title: '应用无法启动',
  text: '请检查网络，并允许浏览器保存网站数据。',
  action: '重新载入',
}
const showNotice = (notice: typeof failure) => void createApp(StartNotice, notice).mount('#app')

async function start() {
  const first = firstPage()
  fetchFirstPage(first)
  const isSimulated = !inShell && import.meta.env.VITE_PHONE !== 'real'
  const [isOurs] = await Promise.all([
    takeApp(),
    load([
      ...(isSimulated ? [() => import('./platform/simulator')] : []),
      ...Object.values(import.meta.glob('./**/*.start.ts')),
      ...(getToken() ? [loadIcons] : []),
    ]),
  ])
  if (!isOurs) return showNotice(elsewhere)

  installApp()
  everyPage(useStatistics)

  const app = createApp(() => [h(PageHost), h(AutoTracker)])
  app.config.errorHandler = reportFailure
  app.use(createPinia()).mount('#app')

  launchApp(first)
  await startPages(first)
  await whenQuiet()
  await load([loadIcons, loadDialogs])
}

start().catch(thrown => {
  reportFailure(thrown)
  showNotice(failure)
})
