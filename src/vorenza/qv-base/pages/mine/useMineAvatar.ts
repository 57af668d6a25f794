/*
 * Supplies the user's picture and the ways to replace it. The small and the large form share one
 * `own` ref and differ only in the role picture used while that ref is empty. Loads and changes
 * both write to the ref; a change outdates the loads still under way, so a late answer cannot
 * bring the old picture back. After a change, events tell the other pages.
 */
import { computed, ref } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { useReread } from '@/composables/useReread'
import { saveWithoutForm } from '@/composables/useSave'
import { useSubmit } from '@/composables/useSubmit'
import { events } from '@/platform/events'
import { reportError } from '@/platform/log'
import { pickPictures } from '@/utils/uploadPicture'
import { baseVisitApi } from '../../api/baseVisit'
import { vrzBaseApi } from '@/vorenza/qv-base/api/base'
import { cardApi } from '../../api/card'
import { channelRoleCodes, getCurrentIdsSync } from '../../utils/gutils'
import { subAppRefreshEvents } from '../../utils/refreshEvents'
import { getRoleImg } from '../../utils/roleDesc'
import { getAuthConfig } from '../../utils/storage'

/**
 * Looked up on each call, so a change of role counts from the next load or upload on.
 */
const isChannelStaff = () => channelRoleCodes.includes(getCurrentIdsSync().roleCode)

/** The user's own picture, else the role's. Channel staff keep theirs in another service. */
export function useMineAvatar() {
  const own = ref('')
  const { begin, invalidate } = useLatest()
  const picture = (kind: 'img' | 'bigImg') =>
    computed(() => own.value || getRoleImg(getAuthConfig().roleConf, getCurrentIdsSync().roleCode, kind))

  async function loadAvatar() {
    const isLatest = begin()
    const request = isChannelStaff() ? baseVisitApi.getSelfAvatar() : vrzBaseApi.getUserInfo()
    const answer = await request.catch(error => reportError('avatar', error))
    // Only the latest load may write. The result below tells whether an answer came, not whether
    // it was used.
    if (answer && isLatest()) own.value = answer.data?.userAvatar ?? ''
    return !!answer
  }
  useReread(loadAvatar)

  /** Lets the user pick a picture; `store` resolves to its address once it is saved. */
  const changeWith = (store: (path: string) => Promise<string | undefined>) =>
    useSubmit(async () => {
      const [picked] = await pickPictures({ count: 1, crop: { width: 200, height: 200, quality: 100 } })
      if (!picked) return
      // When `store` yields no address, the current picture stays.
      own.value = (await saveWithoutForm(() => store(picked.path))) || own.value
      // Comes after the save, so that loads begun while it was running are outdated too.
      invalidate()
      const { user, home, mine } = subAppRefreshEvents
      for (const name of [user, home, mine]) events.emit(name)
    }).submit

  const changeAvatar = changeWith(async path => {
    const { data } = await baseVisitApi.updateFile(path, 'image', { group: '/vorane' })
    // The thumbnail query is part of the saved address, so the same text is stored and shown.
    const avatar = `${data}?imageMogr2/thumbnail/400x400`
    await (isChannelStaff() ? baseVisitApi.updateSelfAvatar : baseVisitApi.saveHeadImage)({ avatar })
    return avatar
  })
  const changeCardAvatar = changeWith(async path => (await cardApi.setCardAvatar(path)).data?.avatar)

  return { small: picture('img'), large: picture('bigImg'), loadAvatar, changeAvatar, changeCardAvatar }
}
