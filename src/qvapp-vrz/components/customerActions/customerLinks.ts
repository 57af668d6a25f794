/** The pages and apps that a customer card leads to. */
import { showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { openPage, pageUrl } from '@/platform/pages'
import { isOk } from '@/qv-base/http/http'
import { exchangeVorId } from '@/qv-base/http/interfaces/third'
import { jumpToSiblingApp } from '@/utils/app-schema'
import { abutmentApi } from '@/vorenza/qv-base/api/account'
import { getExtConfig, getSessionUser, switchByAppNameTag } from '@/vorenza/qv-base/utils/gutils'
import type { CustomerCard, Id, JointGroup } from '../../util/api/records'

const pages = '/qvapp-vrz/qvappPage/pages'
type CustomerKey = { oppId?: Id; cusId?: Id }

/** `overdueType` tells the page from which overdue list the customer was opened. */
export const customerDetailUrl = ({ cusId, oppId }: CustomerKey, overdueType?: string) =>
  pageUrl(`${pages}/customer/customerCluesDetail/newindex`, { cusId, oppId, overdueType })

export const openClueDetail = (clue: CustomerCard) =>
  openPage(pageUrl(`${pages}/customer/cluesDetail/index`, { clueId: clue.estateClueId }))

export const openFollowUp = ({ oppId, cusId }: CustomerKey) =>
  openPage(pageUrl(`${pages}/visitorFollowUp/index`, { oppId, cusId, pageType: 'edit' }))

/**
 * The keys in more are spread last, so they can replace the type 'edit' as well as add to the
 * query.
 */
export const openCustomerEdit = ({ oppId, cusId }: CustomerKey, more = {}) =>
  openPage(pageUrl(`${pages}/clienteleEdit/index`, { oppId, cusId, type: 'edit', ...more }))

export const openClueEdit = ({ estateClueId }: CustomerCard) =>
  openPage(pageUrl(`${pages}/clues/editorClues/index`, { clueId: estateClueId }))

/** `query` holds the keys in which the callers differ: `saleId` and `cusId`. */
export function openJointPage(
  { oppId }: CustomerKey,
  group: JointGroup | null | undefined,
  query: { saleId?: Id; cusId?: Id },
) {
  // Stays undefined without a group and is passed on like that; the zero stands in for the
  // comparison alone. Nine followers still open the page, ten bring the toast.
  const currentLength = group?.follower?.length
  if ((currentLength ?? 0) >= 10) return showToast('最多添加10个联名客户')
  // Without a group the customer at hand is sent as the master, and groupId goes as the text
  // 'null'.
  const masterOppId = group?.master?.oppId ?? oppId
  const groupId = group?.groupId ?? 'null'
  return openPage(
    pageUrl(`${pages}/customer/unionCustomer/index`, {
      oppId,
      masterOppId,
      groupId,
      ...query,
      currentLength,
    }),
  )
}

/**
 * A card with a hidden number is turned away before any page opens.
 */
export async function startPreSubscription(card: CustomerCard) {
  if (card.ifHidePhone) return showToast('请先完成隐号补全，再发起认筹')
  if (!(await openPage(`${pages}/salesControl/transaction/preSubscription`)).ok) return
  const choice = { customers: [card], type: 'preSubscription' }
  // The customer travels by event, half a second after the page has opened, and not in the URL. If
  // opening fails, the return above keeps the event from being sent.
  setTimeout(() => events.emit('preSubscriptionChooseCustomerByPreSubscription', choice), 500)
}

/**
 * Opens the customer in the sibling app, or in the host app's own detail page when the module runs inside it. That page
 * opens only while `isWanted`.
 */
export function openInOtherApp({ oppId }: CustomerKey, isWanted = () => true) {
  // Read once, before any request, so both ways below work with the same user even if the session
  // changes while they wait.
  const { phone, currentRoleCode: role, ...user } = getSessionUser()

  function vorenzaGoIvorane() {
    // This way relies on the stored ids and asks no server; without both of them nothing happens.
    const { extTenantId: tenantId, extEstateId: estateId } = getExtConfig() ?? {}
    if (!tenantId || !estateId) return
    const fields = Object.entries({ oppId, estateId, phone, tenantId, type: 'cusDetail' })
    return jumpToSiblingApp({ iosAction: `ivorane://?${fields.map(pair => pair.join('=')).join('&')}` })
  }
  // Two requests in a fixed order: the config gives the other system's tenant and estate, and
  // these are needed to exchange oppId for the id that the detail page takes. A missing id or a
  // refused exchange ends it without opening a page.
  async function inApplicationGoIvorane() {
    // The stored ids can still be those of the project before.
    const place = { tenantId: user.tenantId, estateId: user.currentEstateId ?? '' }
    const config = (await abutmentApi.getPankeConfig(place)).data
    const { extTenantId: tenantId, extEstateId: estateId } = config ?? {}
    if (!tenantId || !estateId) return
    const { code, data: id } = await exchangeVorId({ oppId: String(oppId), tenantId, estateId })
    // isWanted is asked after both requests, since the user may have moved on while they ran.
    if (!isOk(code) || !id || !isWanted()) return
    // The detail page's whole URL becomes a single parameter of the base page, which gets the ids,
    // phone and role beside it.
    const redirect = pageUrl('/qvapp-customer/detail/index', { id, appSourceType: 'vrz' })
    const query = { sourceType: 'goBack', redirect, tenantId, estateId, phone, role }
    await openPage(pageUrl('/vorenza/basePage/index', query))
  }
  // Both ways are handed over as functions, so just the one that fits the app name tag starts its
  // work.
  return switchByAppNameTag(vorenzaGoIvorane, inApplicationGoIvorane)
}
