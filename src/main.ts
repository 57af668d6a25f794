import { createPinia } from 'pinia'
import { createApp, h } from 'vue'
import './styles/base.css'
import AutoTracker from './components/AutoTracker.vue'
import { useStatistics } from './composables/useStatistics'
import { launchApp, reportFailure } from './platform/app'
import { takeApp } from './platform/oneWindow'
import { everyPage, fetchFirstPage, PageHost, startPages } from './platform/pages'
import { inShell } from './platform/phone'
import RestingWindow from './platform/RestingWindow.vue'
import { installApp } from './qv-base/launch'

const firstPage = '/pages/index/index'

const load = (modules: (() => Promise<unknown>)[]) =>
  Promise.all(modules.map(module => module().catch(reportFailure)))

async function start() {
  fetchFirstPage(firstPage)
  const isSimulated = !inShell && import.meta.env.VITE_PHONE !== 'real'
  const [isOurs] = await Promise.all([
    takeApp(),
    load([
      ...(isSimulated ? [() => import('./platform/simulator')] : []),
      ...Object.values(import.meta.glob('./**/*.start.ts')),
    ]),
  ])
  if (!isOurs) return void createApp(RestingWindow).mount('#app')

  installApp()
  everyPage(useStatistics)

  const app = createApp(() => [h(PageHost), h(AutoTracker)])
  app.config.errorHandler = reportFailure
  app.use(createPinia()).mount('#app')

  launchApp(firstPage)
  await startPages(firstPage)
}

void start()
