/*
 * Keeps the picture list of one customer and carries out switching, uploading, deleting and
 * sharing. The page fills `query` and calls load; the actions read the customer from `query` and
 * send their requests through the api functions. Server answers are turned into entries with one
 * current picture, from which the preview follows. The busy flags keep a tap from starting an
 * upload or a switch while other work runs. After a successful change the opener is told through
 * report.
 */
import { computed, ref } from 'vue'
import { useReread, withReread } from '@/composables/useReread'
import { saveWithoutForm } from '@/composables/useSave'
import { answerEvent, events } from '@/platform/events'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { usePage } from '@/platform/pages'
import { canShareTo, share } from '@/platform/share'
import { failureText, isRefusal } from '@/qv-base/http/failure'
import { isOk } from '@/qv-base/http/http'
import { safeCustomReport } from '@/qv-base/utils/logs'
import { uploadFileInParts } from '@/qv-base/utils/sliceFile'
import { analyticsEvents } from '@/utils/qt-analytics'
import { uploadPicture } from '@/utils/uploadPicture'
import {
  deleteCustomerAvatar,
  getCustomerAvatars,
  setCustomerAvatar,
  switchCustomerAvatar,
  type CustomerAvatar,
} from './api'

/**
 * In a list from normalizeAvatars exactly one entry is current, unless the list is empty.
 */
export interface AvatarEntry extends CustomerAvatar {
  avatarId: string
  avatarUrl: string
  isCurrent: boolean
}
/** What the opener hears as `avatarChanged`. */
export interface AvatarReport {
  avatar: string
  customerId: string
  action: 'switch' | 'upload' | 'delete'
}

/**
 * The toast texts repeat both limits as 5张 and 5M, so change them together.
 */
const most = 5
const largest = 5 * 1024 * 1024

function normalizeAvatars(data: unknown): AvatarEntry[] {
  const { list, data: inner, avatars } = (data ?? {}) as Record<string, unknown>
  // The first array found wins, whether the answer is the list itself or wraps it; without one the
  // result is an empty list.
  const rows: CustomerAvatar[] = ([data, list, inner, avatars].find(Array.isArray) as CustomerAvatar[]) ?? []
  const entries = rows.map(row => {
    const picture = typeof row.avatar === 'object' && row.avatar ? row.avatar : undefined
    // A bare string serves as both id and address, because nothing else is known of that picture.
    const plain = String(picture ? '' : (row.avatar ?? ''))
    return {
      ...row,
      avatarId: picture?.id || picture?.fileId || plain,
      avatarUrl: picture?.url || picture?.path || plain,
      isCurrent: Number(row.selected) === 1,
    }
  })
  // When no row is marked, findIndex gives -1 and the first picture becomes the current one. When
  // several are marked, the first of them wins.
  const current = Math.max(
    0,
    entries.findIndex(entry => entry.isCurrent),
  )
  return entries.map((entry, index) => ({ ...entry, isCurrent: index === current }))
}

/** The pictures of one customer, and what can be done with them. */
export function useAvatarGallery() {
  const { opener } = usePage()
  const query = ref({ customerId: '', trace: 'customer-avatar-page', avatar: '', evtKey: '' })
  const list = ref<AvatarEntry[]>([])
  // True from the start, so choose and pick do nothing until the first load has ended.
  const isLoading = ref(true)
  const error = ref('')
  /** The customer is gone or not for this user. */
  const isRefused = ref(false)
  const uploading = ref(false)
  const switching = ref(false)
  const deleting = ref(false)
  /** An upload also waits for the list, because the gallery may be full. */
  const isBusy = computed(() => isLoading.value || uploading.value || switching.value || deleting.value)
  const current = computed(() => list.value.find(entry => entry.isCurrent))
  // The address from the opener fills in while the list is empty or the current picture has no
  // address.
  const previewUrl = computed(() => current.value?.avatarUrl || query.value.avatar)
  const changeOf = (avatar: string) => ({
    trace: query.value.trace,
    customerId: query.value.customerId,
    avatar,
  })

  // After a failure the earlier list stays and `error` tells the page why. A missing customer id
  // ends the waiting as well, so the page does not load forever.
  async function load() {
    if (!query.value.customerId) {
      isLoading.value = false
      return showToast('缺少客户ID')
    }
    const answer = await getCustomerAvatars(query.value.customerId)
    isLoading.value = false
    error.value = answer.error ? answer.error.msg || '获取头像失败' : ''
    isRefused.value = isRefusal(answer.error)
    if (error.value) return showToast({ title: error.value, unlessOnPage: true })
    list.value = normalizeAvatars(answer.data)
  }

  // Takes one way: the opener's own channel, else the event named by evtKey, and without either
  // just the usage statistics.
  function report(avatar: string, action: AvatarReport['action']) {
    const { customerId, evtKey } = query.value
    const change: AvatarReport = { avatar, customerId, action }
    if (opener) return opener.emit('avatarChanged', change)
    if (evtKey) return events.emit(answerEvent(evtKey), change)
    analyticsEvents.CustomerDetail.changeAvatar()
    safeCustomReport({ eventType: 'button_click' }, { button_title: '完成上传头像', biz_id: customerId })
  }

  // Resolves to true once the server has accepted the change; the list is changed after that, not
  // before. It sends nothing without an id or a customer, or while another switch runs. `silent`
  // holds back the error toast and `shouldEmit` the report, for steps inside a deletion.
  async function switchTo(
    avatarId: string,
    { shouldEmit = true, emitAction = 'switch' as AvatarReport['action'], silent = false } = {},
  ): Promise<boolean> {
    if (!avatarId || switching.value || !query.value.customerId) return false
    switching.value = true
    const answer = await switchCustomerAvatar(changeOf(avatarId))
    switching.value = false
    if (answer.error) {
      if (!silent) showToast(answer.error.msg || '切换失败')
      return false
    }
    list.value = list.value.map(entry => ({ ...entry, isCurrent: entry.avatarId === avatarId }))
    if (shouldEmit) report(avatarId, emitAction)
    return true
  }

  async function choose(entry: AvatarEntry) {
    if (!entry.isCurrent && !isBusy.value) await switchTo(entry.avatarId)
  }

  async function pick(from: 'camera' | 'album') {
    if (!query.value.customerId) return showToast('缺少客户ID')
    if (isBusy.value) return
    // Four pictures still let a fifth in; with five the chooser does not open.
    if (list.value.length >= most) return showToast('最多上传5张头像,请删除后再进行上传')
    const crop = { width: 400, height: 400, quality: 100 }
    const problem = await uploadPicture({ from, crop }, async ({ path, size }) => {
      if (!path) return '未获取到文件路径'
      if (size > largest) return '上传文件大小不能超过5M'
      // Set after the checks, so choosing a picture or rejecting an oversized one does not count
      // as uploading.
      uploading.value = true
      return saveWithoutForm(() => store(path))
    }).catch(thrown => {
      // A thrown error becomes a text here, so the line that clears `uploading` is reached in that
      // case too.
      reportError('customer avatar', thrown)
      return '上传失败'
    })
    uploading.value = false
    if (problem) showToast(problem)
  }

  /** Returns an error text; '' after a success. */
  async function store(filePath: string): Promise<string> {
    // The upload gives a file id, which is set on the customer first and then switched to. A
    // failure in either of the first two steps ends here, with the list unread.
    const { code, msg, data } = await uploadFileInParts({ filePath })
    if (!isOk(code) || !data?.id) return msg || '上传失败'
    const set = await setCustomerAvatar(changeOf(data.id))
    if (set.error) return set.error.msg || '上传失败'
    // Must come before load, which would add the new picture and make a first upload look like a
    // further one.
    if (list.value.length) analyticsEvents.CustomerAvatarEdit.uploadMultipleAvatars()
    const chosen = await switchCustomerAvatar(changeOf(data.id))
    if (!chosen.error) report(data.id, 'upload')
    // Reads the list even when the switch failed, since the picture has been set by then.
    await load()
    return chosen.error ? chosen.error.msg || '上传失败' : ''
  }

  /** Another picture takes its place first; when the server then keeps this one, it is the current one again. */
  async function remove() {
    // Remembered now, because the switch below makes another entry the current one.
    const old = current.value?.avatarId
    if (!old || deleting.value) return
    deleting.value = true
    try {
      // Entries without an id are passed over, as they cannot be switched to. For a last picture
      // there is no next, and the deletion goes out directly.
      const next = list.value.find(entry => entry.avatarId && entry.avatarId !== old)
      if (next) await switchTo(next.avatarId, { shouldEmit: false, silent: true })
      const answer = await deleteCustomerAvatar(changeOf(old))
      if (answer.error) {
        if (next) await switchTo(old, { shouldEmit: false, silent: true })
        return showToast(answer.error.msg || '删除失败')
      }
      analyticsEvents.CustomerAvatarEdit.deleteAvatar()
      // Taken out by hand as well, because load keeps the old list when it fails.
      list.value = list.value.filter(entry => entry.avatarId !== old)
      await load()
      const left = current.value?.avatarId
      // The reloaded list may have no marked picture, and then the first merely counts as current
      // here; this switch makes the server agree.
      if (left) await switchTo(left, { shouldEmit: false, silent: true })
      // With a and b, deleting a reports b. With nothing left it reports the opener's address, or
      // '__deleted__' when there is none.
      report(left || query.value.avatar || '__deleted__', 'delete')
      // It may have been the deleted picture.
      if (!left) query.value.avatar = ''
    } catch (thrown) {
      reportError('customer avatar', thrown)
      showToast(failureText(thrown, '删除失败'))
    } finally {
      // Also runs after the early return on a refusal, so another deletion can start.
      deleting.value = false
    }
  }

  async function shareCurrent() {
    analyticsEvents.CustomerAvatarEdit.shareAvatar()
    if (!previewUrl.value) return showToast('暂无可分享头像')
    if (!(await canShareTo('chat'))) return showToast('当前端不支持微信分享')
    try {
      await masked('', () => share('chat', { image: previewUrl.value, title: '客户头像' }))
    } catch (thrown) {
      // Closing the share sheet is the user's choice and gets no toast.
      if ((thrown as { reason?: string }).reason !== 'cancelled') showToast('分享失败')
    }
  }

  // Tells the rereading whether the list could be read.
  useReread(async () => {
    await load()
    return !error.value
  })

  return {
    // choose and remove are handed out wrapped, while pick is not: it wraps the storing step
    // itself, after the picture was chosen.
    choose: (entry: AvatarEntry) => withReread(() => choose(entry)),
    current,
    error,
    isBusy,
    isLoading,
    isRefused,
    list,
    load,
    pick,
    previewUrl,
    query,
    remove: () => saveWithoutForm(remove),
    shareCurrent,
    uploading,
  }
}
