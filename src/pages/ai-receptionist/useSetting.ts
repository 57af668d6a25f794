import { reactive, ref, shallowRef } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { useSubmit } from '@/composables/useSubmit'

export interface SettingCard {
  title: string
  active: boolean
}
/** T: what the server keeps of it; C: what can be chosen. */
export interface Setting<T, C extends SettingCard> {
  title: string
  desc: string
  /** Of the dialog that asks before a change; "切换为【…】" follows the text. */
  switchTitle: string
  switchText: string
  /** Each choice then has a row of its own. */
  icon?: string
  load(): Promise<T>
  cards(known: T): C[]
  /** Who changed it last, and when. */
  last(known: T): [name?: string, time?: string]
  save(choice: C, known: T): Promise<unknown>
}

/**
 * A setting that the whole project shares: a tap prepares a choice, a dialog confirms it, and what holds is read
 * again. Until it has been read nothing can be chosen.
 */
export function useSetting<T, C extends SettingCard>({ load, save }: Pick<Setting<T, C>, 'load' | 'save'>) {
  const known = shallowRef<T>()
  const hasFailed = ref(false)
  const { begin } = useLatest()
  /** The dialog; `desc` names the choice in it. */
  const question = reactive({ visible: false, desc: '' })
  const choice = shallowRef<C>()

  async function read() {
    const isLatest = begin()
    hasFailed.value = false
    try {
      const answer = await load()
      if (isLatest()) known.value = answer
    } catch (error) {
      console.warn('setting', error)
      if (isLatest()) hasFailed.value = true
    }
  }
  const { submit: confirm, busy } = useSubmit(async () => {
    question.visible = false
    if (known.value === undefined || !choice.value) return
    await save(choice.value, known.value)
    await read()
  })

  return {
    known,
    hasFailed,
    question,
    busy,
    read,
    choose(chosen: C) {
      if (known.value === undefined || busy.value || chosen.active) return
      choice.value = chosen
      Object.assign(question, { visible: true, desc: chosen.title })
    },
    confirm,
  }
}
