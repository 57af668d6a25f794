import { computed, ref } from 'vue'
import { showToast } from '@/platform/dialogs'
import { PhoneError } from '@/platform/phone'
import { isSalesUser } from '@/qv-base/utils/roles'
import CusTagsPop from '@/qvapp-customer/components/CusTagsPop.vue'
import { longestCopy } from '@/qvapp-customer/components/copyText'
import { hasPermissionCode } from '@/utils/cardPermission'
import { cutText } from '@/utils/cutText'
import DetailBottomNav from '../components/DetailBottomNav.vue'
import { definePart } from '../context'
import type { ToolbarMenu } from '../toolbar/menus'
import { normalizeMenuType, onBottomLink, toolbarActions } from '../toolbar/toolbarActions'
import { useShareAndRoutes } from '../useShareAndRoutes'

/** The toolbar, and what its own menus do. */
export default definePart(detail => {
  const { copyTagList, copyText, getSettingCopyTag, commands } = useShareAndRoutes()

  for (const [id, run] of Object.entries(toolbarActions))
    detail.add('actions', { id, run: menu => run(detail, menu) })

  // The customer in plain words, to be sent to a colleague.
  const description = ref<InstanceType<typeof CusTagsPop> | null>(null)
  detail.add('popups', {
    id: 'description',
    view: CusTagsPop,
    props: () => ({ ref: description, list: copyTagList.value }),
  })
  detail.add('actions', {
    id: 'portrait',
    async run() {
      const loading = getSettingCopyTag()
      // Copying must begin within the tap, so the clipboard gets the text as a promise.
      void description.value?.copyAllTags(
        loading.then(isLoaded => {
          // The popup is gone once the user has left the page.
          if (isLoaded && description.value && copyText.value.length > 1)
            return cutText(copyText.value, longestCopy)
          throw new PhoneError('notFound', 'no description')
        }),
      )
      if (!(await loading)) return
      if (copyText.value.length > 1) description.value?.show(true)
      else showToast('暂无客户描摹')
    },
  })

  /** A badge that the app starts and stops, and a consultant who may. */
  const canReceive = computed(
    () =>
      isSalesUser() &&
      detail.authority !== 'VIEW' &&
      hasPermissionCode(detail.permissionCodes, 'app:av:visit:start-echo') &&
      detail.receiveConfig &&
      detail.receiveConfig.audioModel === 3,
  )
  const hasContent = computed(() =>
    detail.hintList.some(todo => todo.linkCode === 'departure_follow_content_new' && todo.status === 0),
  )
  const known = computed(() => new Set(detail.placed('actions').map(({ id }) => id)))
  detail.add('bottom', {
    id: 'toolbar',
    view: DetailBottomNav,
    when: () => Boolean(detail.vorData) && !detail.failure,
    props: () => ({
      vorId: detail.vorId,
      customerId: detail.customerId,
      aiVoiceId: detail.aiVoiceId,
      thirdId: detail.thirdId,
      visitorOrder: canReceive.value,
      sendSmsMenu: hasContent.value,
      canInviteCollaborator: detail.authority !== 'VIEW',
      knows: (type: string) => known.value.has(normalizeMenuType(type)),
      onItem: (menu: ToolbarMenu) => onBottomLink(detail, menu),
    }),
  })

  return commands
})
