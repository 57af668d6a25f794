/*
 * Settles who is looking at a shared customer and picks requests to match. The viewer starts as
 * unknown or guest; pageInit then asks for the authority, starts the sketch for anyone but a guest
 * and records the view. Requests, edit rights and the provided customer view read that one viewer,
 * so a refused session turns them all back to a guest's. The result is a single reactive object
 * that useSharedPopups builds on.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import { getCopyTagSettings } from '@/api/customerApi'
import { collaborateUserAuthority } from '@/api/customerCollaborateApi'
import { customerTrajectory } from '@/api/customerPortraitApi'
import { getCustomerSketch } from '@/api/customerSketchApi'
import { popupsClosed } from '@/composables/popupsClosed'
import { provideApplyEdit } from '@/composables/useApplyEdit'
import { useIdMap } from '@/composables/useIdMap'
import { provideCustomerView } from '@/composables/useCustomerView'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { useEvent } from '@/platform/events'
import { reportError } from '@/platform/log'
import { usePage } from '@/platform/pages'
import { listOf } from '@/qv-base/http/dataOf'
import { openTarget } from '@/qv-base/navigationTarget'
import { compoundMacId, getEstateInfoSync, getUserInfoSync, isSignedIn } from '@/qv-base/utils/store'
import { copyTextOf } from '../components/copyText'
import { useEditRight } from '../score/useEditRight'
import { shareDetailApi } from './api'
import { getBowerInfo, handOver } from './linkRules'
import { outsideRequests } from './outsideRequests'
import type { OpenedLink } from './useSharedLink'

export type SharedCustomer = ReturnType<typeof useSharedCustomer>

/** The customer of a valid link, and what this viewer may do with them. */
export function useSharedCustomer({ linkData, vorData, vorId }: OpenedLink, query: { token?: string }) {
  const { collaborateId, tenantId, estateId } = linkData
  const { ids, generateIdMap } = useIdMap()
  generateIdMap(vorData.mappingList)
  // Read once, so the mapping has to be entered before; outsideRequests and the popups keep this
  // value.
  const customerId = ids.AI_VOICE
  const outside = outsideRequests({ vorId, customerId, tenantId, estateId })

  // A session helps only in the customer's own project; in any other the viewer is a guest. So is one for whom
  // the server names no customer, as every request of a member needs the id.
  const isKnown = ref(Boolean(vorId) && isSignedIn())
  // A link without an estate counts as the viewer's own project. String() makes a numeric 5 equal
  // to '5'.
  const isInProject = isKnown.value && (!estateId || String(getEstateInfoSync().id) === String(estateId))
  const viewer = ref<'unknown' | 'guest' | 'reader' | 'member'>(isInProject ? 'unknown' : 'guest')
  const isGuest = computed(() => viewer.value === 'unknown' || viewer.value === 'guest')

  async function getViewer() {
    const { data } = await collaborateUserAuthority({ vorId, linkToken: query.token, sourceType: 'LINK' })
    if (data?.authority === 'EDIT') return 'member'
    return data?.authority === 'VIEW' ? 'reader' : 'guest'
  }
  const { entry } = usePage()
  useEvent('sessionRefused', async () => {
    // The notice comes at once, but the viewer changes only after the wait for the popups, so
    // rights don't switch under an open one.
    if (!isGuest.value) showToast('登录已失效')
    await popupsClosed(entry.id)
    viewer.value = 'guest'
    isKnown.value = false
  })
  /** Opens the customer in the app's own pages, after a change to their project where it differs. */
  const { submit: openInApp, busy: isOpening } = useSubmit(async () => {
    // openTarget gets the path under the name url, and vorId replaces any id from the query.
    const { path: url, ...jump } = handOver(linkData, { ...query, id: vorId })
    return openTarget({ ...jump, url }, false)
  })

  const { may } = provideCustomerView(computed(() => (viewer.value === 'unknown' ? 'guest' : viewer.value)))
  const editRight = useEditRight({ vorId, linkToken: query.token ?? '', sourceType: 'LINK', collaborateId })
  async function openApplyEditPopup() {
    // A reader can ask for the right to edit; the others get the plain answer, with a notice if it
    // is no.
    if (viewer.value === 'reader') return editRight.openApplyEditPopup()
    if (!may('edit')) showToast('请在App内查看')
    return may('edit')
  }
  // In place of the check that useEditRight provides.
  provideApplyEdit(openApplyEditPopup)

  const audioIds = shallowRef<string[]>([])
  async function trajectory() {
    const response = await (isGuest.value ? outside.trajectory() : customerTrajectory({ vorId }))
    // An item's own audioIds win, even an empty list; those of its visit count only when the field
    // is null or undefined.
    audioIds.value = (response.data ?? []).flatMap(item => item?.audioIds ?? item?.visit?.audioIds ?? [])
    return response
  }

  // The page's own sketch request serves the overview's first load.
  let firstSketch: ReturnType<typeof getCustomerSketch> | undefined
  function sketch() {
    // The first call takes over the request that pageInit made, finished or not; each later one
    // asks the server again.
    const request = firstSketch ?? getCustomerSketch({ vorId })
    firstSketch = undefined
    return request
  }

  const copyText = ref('')
  /** Resolves to whether the fields were loaded. */
  async function getSettingCopyTag() {
    try {
      const { data } = await getCopyTagSettings({ vorId })
      // A response without data keeps the earlier text and still counts as loaded; only a
      // rejection gives false.
      if (data) copyText.value = copyTextOf(data)
      return true
    } catch (error) {
      reportError('copy fields', error)
      return false
    }
  }

  const hintList = shallowRef(listOf(vorData.todoList))
  async function refreshTodoList() {
    try {
      const { data } = await shareDetailApi.memoToDo({ collaborateId, vorId })
      if (Array.isArray(data)) hintList.value = listOf(data)
    } catch (error) {
      reportError('reminders', error)
    }
  }
  useEvent('memoDone', refreshTodoList)

  // wechatBrowser is taken out, so it isn't sent with the view record.
  const { wechatBrowser, ...browserFacts } = getBowerInfo(navigator.userAgent)
  const saveBowerInfo = () =>
    shareDetailApi.collaborateViewLog({
      collaborateId,
      macId: compoundMacId(),
      userId: getUserInfoSync()?.id,
      ...browserFacts,
    })

  // The order matters: the viewer decides whether a sketch is requested, and firstSketch is set in
  // the same step, before components render again for the new viewer. A step that rejects ends the
  // sequence.
  async function pageInit() {
    if (isInProject) viewer.value = await getViewer()
    if (!isGuest.value) await (firstSketch = getCustomerSketch({ vorId }))
    await saveBowerInfo()
  }
  pageInit().catch(error => reportError('view record', error))

  // reactive unwraps the refs, so readers get plain values that follow changes. The trajectory
  // here replaces the guest's one from outside.
  return reactive({
    vorId,
    customerId,
    viewer,
    may,
    isInProject,
    mayOpenInApp: isKnown,
    openInApp,
    isOpening,
    wechatBrowser,
    hintList,
    audioIds,
    lastVisitId: '',
    copyText,
    getSettingCopyTag,
    openApplyEditPopup,
    requests: { ...outside, trajectory, overview: { ...outside.points, getCustomerSketch: sketch } },
  })
}
