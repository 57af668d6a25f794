import { reactive, ref, shallowRef } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { useSubmit } from '@/composables/useSubmit'

export interface SettingChoice {
  title: string
  active: boolean
}

/**
 * A setting that the whole project shares: a tap prepares a choice, a dialog confirms it, and what holds is read
 * again. Until it has been read nothing can be chosen.
 */
export function useSetting<T, C extends SettingChoice>({
  load,
  save,
}: {
  load: () => Promise<T>
  save: (choice: C, known: T) => Promise<unknown>
}) {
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
