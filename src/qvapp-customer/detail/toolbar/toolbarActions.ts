/*
 * Carries out a tap on a toolbar menu. onBottomLink normalizes the type, asks for the right to
 * edit where the type needs it, offers the menu to the route handler and only then runs the action
 * placed under that type. Actions take their ids and commands from the customer's detail, and
 * those that need a missing id do nothing. Lookups run through maskedLookup, whose undefined ends
 * an action without a message, while an empty result is told to the user.
 */
import { showToast } from '@/platform/dialogs'
import { maskedLookup } from '@/platform/masked'
import { openPage, pageUrl } from '@/platform/pages'
import { resolveConfigParams } from '@/qv-base/utils/config-resolver'
import { safeCustomReport } from '@/qv-base/utils/logs'
import { openProductPage } from '@/qv-base/utils/openProductPage'
import { getCusIdByOppId, getVRZPage, pageInModule } from '@/qv-base/utils/vrzEntry'
import { openConfiguredPage } from '@/qv-base/webPages'
import { jumpToSiblingApp } from '@/utils/app-schema'
import { analyticsEvents } from '@/utils/qt-analytics'
import { buildVoiceDetailRoute } from '@/utils/voiceDetailRoute'
import { cardValues } from '../cardVisibility'
import type { CustomerDetail } from '../context'
import type { ToolbarMenu } from './menus'

/** Other spellings under which servers and stored lists name a type. */
const aliases: Record<string, string> = {
  'customer-pain-point': 'customerPainPoint',
  'qv-cus-start-reception': 'visitorOrder',
}
/**
 * A type without an alias is returned unchanged. needsEditRight is compared with the result, so it
 * has to list the main spelling.
 */
export const normalizeMenuType = (type: string) => aliases[type] ?? type

/** Menus that change the customer or play recordings. */
export const needsEditRight: readonly string[] = [
  'vorenza-follow-up',
  'vorenza-edit',
  'editCustomer',
  'plate',
  'bind',
  'check',
  'visiting',
  'reception-pro',
]

/**
 * A page of the second module, which opens behind its own start. In a project without it, `pathType` names the page in
 * the sibling app.
 */
export async function openInModule(oppId: string, page: string, pathType?: 'follow' | 'detail') {
  if (!oppId) return
  if (!getVRZPage()) {
    // Without a pathType there is no page to name in the sibling app, so nothing happens.
    if (!pathType) return
    return jumpToSiblingApp({
      iosAction: `vorane://?pathType=${pathType}&oppId=${encodeURIComponent(oppId)}`,
    })
  }
  const cusId = await maskedLookup(() => getCusIdByOppId(oppId))
  // Undefined must be told apart from an empty id: it also comes when the page was left during the
  // lookup, and a message would then appear on another page.
  if (cusId === undefined) return
  if (!cusId) return showToast('获取cusId失败')
  // The ids belong to the inner address, which pageInModule then wraps as a whole for the module's
  // start.
  const redirect = pageUrl(`/qvapp-vrz/qvappPage/pages/${page}`, { oppId, cusId })
  await openPage(pageInModule(redirect))
}

/** What a tap does, by type. Parts add theirs: "remark", "chooseCollaborator", "qv-cus-click-call-phone". */
export const toolbarActions: Record<string, (detail: CustomerDetail, menu: ToolbarMenu) => unknown> = {
  async check({ commands }) {
    const id = await maskedLookup(commands.getVoiceIds)
    if (!id) return
    // The list was fetched but is empty, which is worth a message, unlike the undefined above.
    if (!id.length) return showToast('暂无录音数据')
    await openProductPage({ redirectUrl: buildVoiceDetailRoute({ id, sourceType: 1 }), production: 'card' })
  },
  bind: detail => openVisits(detail, 'bind'),
  visiting: detail => openVisits(detail, 'visiting'),
  async plate({ commands, vorId, customerId }) {
    // The customer is checked first, so no validation runs without one.
    if (!customerId || !(await maskedLookup(commands.validatePankeRecordEntry))) return
    const redirectUrl = pageUrl('/qvapp-beta/third/customerTrimDetails/index', { vorId, customerId })
    await openProductPage({ redirectUrl, production: 'panke' })
  },
  customerPainPoint({ customerId, vorId, options }) {
    // An empty token becomes undefined, which keeps the parameter out of the address.
    const linkToken = options.linkToken || undefined
    return openPage(pageUrl('/qvapp-customer/detail/customerPainPoint', { customerId, vorId, linkToken }))
  },
  editCustomer: ({ vorId }) => openPage(pageUrl('/qvapp-customer/customer/edit', { id: vorId })),
  'vorenza-follow-up': ({ thirdId }) => openInModule(thirdId, 'visitorFollowUp/index', 'follow'),
  'vorenza-edit': ({ thirdId }) => openInModule(thirdId, 'clienteleEdit/index', 'detail'),
  visitorOrder: ({ commands }) => commands.goVoiceControl(),
  'reception-pro': ({ commands }) => commands.startSop(),
  'qv-cus-predict': ({ commands }) => commands.handleSuperPortrait(),
  'send-sms': ({ commands, hintList }) =>
    commands.openHouseNotes(
      hintList.find(({ linkCode, status }) => linkCode === 'departure_follow_content_new' && status === 0),
    ),
  'super-six': openConfigured,
  'step-by-step': openConfigured,
}

/**
 * The list page expects the voice id under the name cusId; this is not the customerId that plate
 * sends.
 */
function openVisits({ aiVoiceId }: CustomerDetail, type: 'bind' | 'visiting') {
  if (!aiVoiceId) return
  const redirectUrl = pageUrl('/qvapp-aicard/customer-list/index', { type, cusId: aiVoiceId })
  return openProductPage({ redirectUrl, production: 'card' })
}

/**
 * The placeholders in the url are filled from this customer's card values at the moment of the
 * tap. A menu without a url does nothing.
 */
function openConfigured(detail: CustomerDetail, { url }: ToolbarMenu) {
  if (url) return openConfiguredPage(resolveConfigParams(url, cardValues(detail)))
}

/** From the tap on a menu to what it does. */
export async function onBottomLink(detail: CustomerDetail, menu: ToolbarMenu) {
  // Counted before the right is checked, so a refused tap is included here but not in the report
  // further down.
  analyticsEvents.CustomerDetail.clickBottomButton(menu.title)
  const type = normalizeMenuType(menu.type)
  // Comes before the route handler, so a menu of these types needs the right even when the server
  // gave it a route.
  if (needsEditRight.includes(type) && !(await detail.commands.openApplyEditPopup())) return
  safeCustomReport({ eventType: 'button_click' }, { button_title: `客户详情-点击${menu.title}` })
  // A handled route ends the tap; the action of the same type does not run as well.
  if (await detail.commands.handleToolbarRoute(menu)) return
  const actions = detail.placed('actions')
  // The main spelling goes first. The raw type is the second try, for a part that was added under
  // an alias.
  const action = actions.find(({ id }) => id === type) ?? actions.find(({ id }) => id === menu.type)
  // The action gets the menu as it was tapped, including the url that openConfigured needs. A type
  // that nobody placed does nothing.
  await action?.run(menu)
}
