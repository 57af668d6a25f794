/*
 * Connects the customer form to the page's query and to the rules for saving it. A new customer's
 * form loads at once, while an existing one must first pass the access check, which loads the form
 * only if nothing speaks against it. Submitting asks about shared phone numbers, checks the fields
 * and then takes either the joint or the plain path. These steps share the ids and groups held by
 * `entry`.
 */
import { computed, shallowRef } from 'vue'
import { goBackOrHome } from '@/composables/goBackOrHome'
import { useLoad } from '@/composables/useLoad'
import { pageDone, useSave } from '@/composables/useSave'
import { ask, showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { onPageLoad, onPageShow, openPage, pageUrl, type Query, queryText } from '@/platform/pages'
import { isOk } from '@/qv-base/http/http'
import { useCustomerEntry } from '@/qvapp-vrz/composables/useCustomerEntry'
import { crmApi } from '@/qvapp-vrz/util/api/crm'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import { isClientFailure } from '@/vorenza/qv-base/http/request'
import { getCurrentIdsSync, getSessionUser } from '@/vorenza/qv-base/utils/gutils'
import { joinGroup, jointGroupId } from '../customer/unionCustomer/jointGroup'

/** The consultant's customer form: who may edit, the checks before a save, and where a save leads. */
export function useClienteleEdit() {
  // Empty until the page loads, so the helpers below read it on each call instead of once during
  // setup.
  const query = shallowRef<Query>({})
  const param = (key: string) => queryText(query.value, key)
  const isJoint = () => param('source') === 'unionCustomer'
  const editType = () => param('editType') || undefined

  const entry = useCustomerEntry({
    editTitle: '编辑资料',
    // A new customer sends its source; an existing one sends the edit type with the estate, or
    // nothing extra if there is no edit type.
    loadParams(isNew) {
      if (isNew) return { source: param('source') }
      return editType() ? { editType: editType(), estateId: getCurrentIdsSync().estateId } : {}
    },
  })
  const title = computed(() => (entry.title === '录入客户' && isJoint() ? '新增联名客户' : entry.title))

  const access = useLoad(
    async () => {
      const response = await crmApi.getCrmUserDetails({ ...entry.ids })
      // Thrown so that it counts as a failed load; the other unsuccessful codes are taken as a
      // refusal.
      if (isClientFailure(response)) throw response
      if (!isOk(response.code)) return { refusal: '当前客户不属于你，不能查看详情' }
      const { currentEstateId, tenantId } = getSessionUser()
      let refusal = ''
      // Compared as text, so that 12 and '12' are the same estate. If the tenant differs as well,
      // only the estate is reported.
      if (String(response.data?.estateId) !== String(currentEstateId))
        refusal = '当前客户不属于该项目下，请重新操作'
      else if (String(response.data?.tenantId) !== String(tenantId))
        refusal = '当前客户不属于该租户下，请重新操作'
      if (refusal) showToast(refusal)
      return { refusal }
    },
    // A form that is open already is read again by itself.
    { onLoaded: ({ refusal }) => void (refusal || entry.form.data || entry.load()) },
  )

  // The query has to be stored and read first, since the choice between the two loads and their
  // parameters depend on it.
  onPageLoad(given => {
    query.value = given
    entry.readQuery(given)
    void (entry.isAdd ? entry.load() : access.load())
  })
  // A refused user may come back with another project selected, so the check is repeated. Nothing
  // happens here before a first result or after access was granted.
  onPageShow(() => void (access.data?.refusal && access.load()))

  // Tells whether the save may go on. New customers and enterprise edits pass without a request;
  // otherwise the user is asked only if the customer is shared between projects and a phone number
  // was changed.
  async function mayChangePhones() {
    if (entry.isAdd || editType() === 'enterprise') return true
    const { data: isShared } = await customerCenterApi.checkCusMutilEstate({ oppId: entry.ids.oppId! })
    if (!isShared || !entry.hasChangedPhones()) return true
    return ask({
      title: '提示',
      content: '客户存在集团多个项目下，修改手机号后其他项目将一同变更，是否确定修改',
    })
  }

  /** The saved form of a joint entry whose group step is still open. */
  let savedForm = ''

  // Saving the customer and joining the group are separate requests. If joining fails, `savedForm`
  // still matches the groups, so the next submit goes straight to joining; an edit in between
  // makes it save again.
  async function saveJoint() {
    if (savedForm !== JSON.stringify(entry.groups)) {
      const oppId = await entry.save({ sceneType: 1, editType: editType() })
      // The id of the saved customer is kept, because joining below needs it and so does a
      // repeated submit.
      if (oppId != null) entry.ids.oppId = String(oppId)
      // Set only after the save has succeeded, so that a failed one is tried again.
      savedForm = JSON.stringify(entry.groups)
    }
    await joinGroup({
      estateId: getCurrentIdsSync().estateId,
      tenantId: getSessionUser().tenantId,
      masterOppId: param('masterOppId'),
      groupId: jointGroupId(param('groupId')),
      // If the number was on file, the form may have switched to one of the chosen customers.
      oppIds: [...new Set([...param('oppIds').split(','), entry.ids.oppId!])].filter(Boolean),
    })
    showToast('联名成功')
    // Both ids are needed; if one is missing, the event carries an empty object.
    const [oppId, cusId] = [param('refreshOppId'), param('refreshCusId')]
    events.emit('unionCustomerRefresh', oppId && cusId ? { oppId, cusId } : {})
    return pageDone(() => goBackOrHome(2))
  }

  // Adding and editing send the same jump event with different contents: fixed list settings for a
  // new customer, the ids for an edited one. Only an edit also asks for a refresh of the customer.
  function announceSave() {
    if (entry.isAdd) events.emit('clienteleEditJump', { current: 1, customType: 3 })
    else {
      events.emit('clienteleEditJump', { editType: 'edit', ...entry.ids })
      events.emit('clienteleEditRefresh')
    }
    events.emit('refreshActionPiece')
  }

  // Coming from 'ivorane' leads on to the customer's detail page, without the events that
  // announceSave sends.
  async function saveCustomer() {
    await entry.save({ sceneType: '', editType: editType() })
    showToast('保存成功')
    if (param('souceType') !== 'ivorane') {
      announceSave()
      return true
    }
    const detail = '/qvapp-vrz/qvappPage/pages/customer/customerCluesDetail/newindex'
    return pageDone(() => openPage(pageUrl(detail, { ...entry.ids, souceType: 'ivorane' })))
  }

  const { save: submit, busy } = useSave(
    async () => {
      // A declined question ends here, before the fields are checked or anything is saved.
      if (!(await mayChangePhones())) return
      const problem = entry.check({ creditCode: true })
      if (problem) return showToast(problem.message)
      return isJoint() ? saveJoint() : saveCustomer()
    },
    { pause: 1000 },
  )

  return { entry, title, access, submit, busy }
}
