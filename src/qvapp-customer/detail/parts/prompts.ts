import { defineAsyncComponent, ref } from 'vue'
import type { EventPopupOptions } from '../components/eventPopup'
import { definePart } from '../detailParts'
import { useTodoPrompts } from '../useTodoPrompts'

const EventPopup = defineAsyncComponent(() => import('../components/EventPopup.vue'))
const TrackLevel2TypePopup = defineAsyncComponent(() => import('../components/TrackLevel2TypePopup.vue'))
const TrackLevel2TypeManualPopup = defineAsyncComponent(
  () => import('../components/TrackLevel2TypeManualPopup.vue'),
)

/** Prompts for the customer's reminders. */
export default definePart(detail => {
  const prompts = useTodoPrompts()
  const { stagePopups } = prompts

  interface Popup {
    show(options: EventPopupOptions): void
  }
  let popup: Popup | null = null
  /** The popup loads with the first event. */
  const waiting = ref<EventPopupOptions>()
  const isWanted = ref(false)
  function attach(view: Popup | null) {
    popup = view
    if (view && waiting.value) view.show(waiting.value)
    if (view) waiting.value = undefined
  }
  detail.offer({
    showEvent(options) {
      isWanted.value = true
      if (popup) popup.show(options)
      else waiting.value ??= options
    },
  })
  detail.add('popups', {
    id: 'event',
    view: EventPopup,
    when: () => isWanted.value,
    props: () => ({ ref: attach, onIgnored: () => detail.commands.refreshTodoList() }),
  })

  detail.add('popups', {
    id: 'contact-types',
    view: TrackLevel2TypePopup,
    when: () => Boolean(stagePopups.level2Type.track.sourceKey),
    props: () => ({
      ...stagePopups.level2Type,
      customerInfo: detail.vorData,
      'onUpdate:visible': (now: boolean) => (stagePopups.level2Type.visible = now),
      'onUpdate:selected': (keys: string[]) => (stagePopups.level2Type.selected = keys),
      onConfirm: prompts.confirmStageLevel2TypePopup,
      onIgnore: prompts.ignoreStageLevel2TypePopup,
    }),
  })
  detail.add('popups', {
    id: 'contact-types-manual',
    view: TrackLevel2TypeManualPopup,
    when: () => Object.keys(stagePopups.manualLevel2Type.track).length > 0,
    props: () => ({
      ...stagePopups.manualLevel2Type,
      'onUpdate:visible': (now: boolean) => (stagePopups.manualLevel2Type.visible = now),
      'onUpdate:selected': (keys: string[]) => (stagePopups.manualLevel2Type.selected = keys),
      onConfirm: prompts.confirmStageManualLevel2TypePopup,
    }),
  })
})
