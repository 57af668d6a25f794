/*
 * Connects the state and handlers of useTodoPrompts with three popups: one for an event and two
 * for choosing contact types. The contact popups read and write stagePopups directly, so the
 * composable sees each selection at once. The event popup is driven the other way, by calling show
 * on its view.
 */
import { defineAsyncComponent } from 'vue'
import { addPopup } from '@/components/page/addPopup'
import type { EventPopupOptions } from '../components/eventPopup'
import { definePart } from '../context'
import { useTodoPrompts } from '../useTodoPrompts'

const TrackLevel2TypePopup = defineAsyncComponent(() => import('../components/TrackLevel2TypePopup.vue'))
const TrackLevel2TypeManualPopup = defineAsyncComponent(
  () => import('../components/TrackLevel2TypeManualPopup.vue'),
)

/** Prompts for the customer's reminders. */
export default definePart(detail => {
  const prompts = useTodoPrompts()
  const { stagePopups } = prompts

  const eventPopup = addPopup<{ show(options: EventPopupOptions): void }>(detail, {
    id: 'event',
    load: () => import('../components/EventPopup.vue'),
    // An ignored event changes the reminders, so they are fetched again.
    props: () => ({ onIgnored: () => detail.commands.refreshTodoList() }),
  })

  detail.add('popups', {
    id: 'contact-types',
    view: TrackLevel2TypePopup,
    // An empty track object means there is nothing to ask about. The popup is placed as soon as
    // the track has a key, whether or not it is visible.
    when: () => Object.keys(stagePopups.level2Type.track).length > 0,
    // The spread passes the whole state, visible and selected included. The two update handlers
    // write back to the same object, which closes the circle.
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
    // The manual popup has a state of its own, so a choice made here leaves the other popup's
    // selection alone.
    when: () => Object.keys(stagePopups.manualLevel2Type.track).length > 0,
    props: () => ({
      ...stagePopups.manualLevel2Type,
      'onUpdate:visible': (now: boolean) => (stagePopups.manualLevel2Type.visible = now),
      'onUpdate:selected': (keys: string[]) => (stagePopups.manualLevel2Type.selected = keys),
      onConfirm: prompts.confirmStageManualLevel2TypePopup,
    }),
  })

  // show needs the popup's view, whose code is loaded separately, so the call goes through use and
  // not directly to the view.
  return { ...prompts.commands, showEvent: options => eventPopup.use(popup => popup.show(options)) }
})
