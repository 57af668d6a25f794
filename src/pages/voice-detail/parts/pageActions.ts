/*
 * Adds three menu entries and hands renaming, cutting and other actions to a late-loaded view of
 * sheets. Calls go through `sheets.use`, which passes the view to a callback. Templates that
 * arrive by event are routed by their `type`: to the sheets, to the summaries or nowhere.
 */
import type { SummaryTemplate } from '@/api/template-api'
import { addPopup } from '@/components/page/addPopup'
import { useVoiceDetailEvent } from '@/composables/useVoiceDetailEvent'
import { ask, showToast } from '@/platform/dialogs'
import { voiceDetailEvents } from '@/utils/customerEvents'
import type { Commands } from '../commands'
import { definePart } from '../context'

interface Sheets {
  openMore(): void
  handleAction: Commands['handleAction']
  renameAudio(name: string): void
  cutAudio(): void
  setTemplates(templates: SummaryTemplate[]): void
}

/** Analyse again, recycle, bind, rename and cut; and what the template centre sends back. */
export default definePart(detail => {
  const sheets = addPopup<Sheets>(detail, {
    id: 'pageActions',
    load: () => import('../components/PageActionSheets.vue'),
  })

  const isLive = () => detail.isAiReceptionType
  detail.add('menu', {
    id: 'aiRoom',
    order: 10,
    icon: 'i-hlv-war-room',
    text: 'AI作战室',
    when: isLive,
    run: () => showToast('该功能暂未开放'),
  })
  detail.add('menu', {
    id: 'call',
    order: 15,
    icon: 'i-hlv-phone-follow-line',
    text: '电话提醒',
    when: isLive,
    async run() {
      // Without a name the question speaks of 接待顾问; the call is made only after a yes.
      const name = detail.visitCard.majorSaleUser?.name || '接待顾问'
      if (await ask({ content: `拨打${name}的电话？`, confirmText: '拨打' })) detail.commands.callTryFn()
    },
  })
  detail.add('menu', {
    id: 'more',
    order: 30,
    icon: 'i-hlv-uni-more',
    text: '更多',
    // A visit with status 1 has no such entry unless isRecycle is set; with another status it has
    // one either way.
    when: () => detail.isVisitType && (detail.audioInfo.status !== 1 || detail.isRecycle),
    run: () => sheets.use(view => view.openMore()),
  })

  useVoiceDetailEvent(voiceDetailEvents.checkTemplate, ({ type, data }) => {
    // `data` may be one template or a list: flat makes a list of both, and a missing value becomes
    // [undefined], which the filter empties.
    const templates = [data].flat().filter(Boolean) as SummaryTemplate[]
    if (!templates.length) return
    if (type === '1') return sheets.use(view => view.setTemplates(templates))
    // Those of a live reception are its own affair.
    if (type === '3' || type === '4') return
    // Type 2 passes the whole list on; a type not handled above loads only the first template,
    // which exists because of the length check.
    detail.commands.inSummaries(view =>
      type === '2' ? view.checkTemplate(templates) : view.loadTabsData(templates[0]),
    )
  })

  return {
    handleAction: type => sheets.use(view => view.handleAction(type)),
    renameAudio: name => sheets.use(view => view.renameAudio(name)),
    cutAudio: () => sheets.use(view => view.cutAudio()),
  }
})
